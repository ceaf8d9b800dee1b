import { View } from 'react-native';
import { ActionButtons } from '../../ui/components/ActionButtons';
import { NoUsersDisplay } from '../../ui/components/NoUsersDisplay';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { connectScreen, Pure } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { List } from '../../ui/native/list/List';
import { Container } from '../../ui/style/Container';
import { Icons } from '../../ui/style/Icons';
import { type ManagedUsers, toUserRows } from './managedUsers';
import { restrictToManagers } from './restrictToManagers';
import { UserManagementItem } from './UserManagementItem';

const keyOf = ({ userId }: UserManagementItem) => userId;
const draw = (item: UserManagementItem) => <UserManagementItem {...item} />;

/** All users of the company, with a button for inviting more. */
const UserManagementScreen = Pure<ManagedUsers>()({
  displayName: 'UserManagementScreen',
  render: ({ props, navigator }) =>
    props.users.size === 0 && props.invitedUsers.length === 0 ? (
      <NoUsersDisplay />
    ) : (
      <View style={Container.screen}>
        <List rows={toUserRows(props)} keyOf={keyOf} renderRow={draw} recycleRows />
        <ActionButtons
          buttons={[
            {
              icon: Icons.add,
              label: Labels.navigation.inviteUsers,
              onPress: () => navigator.push({ __tpe: 'InviteUsers' }),
            },
          ]}
        />
      </View>
    ),
});

export const userManagementScreen: ScreenDefinition<'UserManagement'> = {
  screen: restrictToManagers(
    connectScreen(UserManagementScreen, (_, { userAuxTeam }) => ({
      users: userAuxTeam.users,
      localAvatarIds: userAuxTeam.downloadedAvatars,
      invitedUsers: userAuxTeam.invitedUsers.map(([user]) => user),
    })),
  ),
  header: () => <TitleNavBar leading="menu" title={Labels.navigation.userManagement} />,
  openMode: 'Once',
};
