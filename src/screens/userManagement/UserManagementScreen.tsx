import { View } from 'react-native';
import type { Route } from '../../services/navigation/Route';
import type { MainScreenState } from '../../session/MainScreenState';
import { ActionButtons } from '../../ui/components/ActionButtons';
import { NoUsersDisplay } from '../../ui/components/NoUsersDisplay';
import { Pure } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { Container } from '../../ui/style/Container';
import { Icons } from '../../ui/style/Icons';
import type { ManagedUsers } from './managedUsers';
import { UserManagementList } from './UserManagementList';

export const userManagementProps = (_: Route<'UserManagement'>, { userAuxTeam }: MainScreenState): ManagedUsers => ({
  users: userAuxTeam.users,
  localAvatarIds: userAuxTeam.downloadedAvatars,
  invitedUsers: userAuxTeam.invitedUsers.map(([user]) => user),
});

/** All users of the company, and the way to invite more. */
export const UserManagementScreen = Pure<ManagedUsers>()({
  displayName: 'UserManagementScreen',
  render: ({ props, navigator }) =>
    props.users.size === 0 && props.invitedUsers.length === 0 ? (
      <NoUsersDisplay />
    ) : (
      <View style={Container.screen}>
        <UserManagementList {...props} />
        <ActionButtons
          buttons={[
            {
              icon: Icons.add,
              label: Labels.navigation.inviteUsers,
              press: () => navigator.push({ __tpe: 'InviteUsers' }),
            },
          ]}
        />
      </View>
    ),
});
