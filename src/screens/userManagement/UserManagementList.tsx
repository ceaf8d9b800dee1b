import { Pure } from '../../ui/framework/kinds';
import { List } from '../../ui/native/List';
import { type ManagedUsers, managedUsers } from './managedUsers';
import { UserManagementItem } from './UserManagementItem';

const keyOf = ({ userId }: UserManagementItem) => userId;
const draw = (item: UserManagementItem) => <UserManagementItem {...item} />;

export const UserManagementList = Pure<ManagedUsers>()({
  displayName: 'UserManagementList',
  render: ({ props }) => <List rows={managedUsers(props)} keyOf={keyOf} draw={draw} recycle />,
});
