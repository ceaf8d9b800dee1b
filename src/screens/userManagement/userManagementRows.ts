import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { addUsersScreen } from './AddUsersScreen';
import { userEditScreen } from './UserEditScreen';
import { userManagementScreen } from './UserManagementScreen';

export const userManagementRows = {
  UserManagement: userManagementScreen,
  InviteUsers: addUsersScreen,
  UserEdit: userEditScreen,
} satisfies ScreenRows;
