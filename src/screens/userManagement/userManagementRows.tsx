import type { ComponentType } from 'react';
import { Effect } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import { fullName } from '../../messages/user/UserInfoSyntax';
import * as InvitationFormSyntax from '../../session/InvitationFormSyntax';
import { mayManageUsers, profileOf } from '../../session/UserAuxTeamStateSyntax';
import { TitleNavBar } from '../../ui/components/TitleNavBar';
import { screen } from '../../ui/framework/kinds';
import { type ScreenRows, stayHere } from '../../ui/framework/ScreenRow';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { ListFace } from '../../ui/native/ListFace';
import { AddUsersScreen, addUsersProps } from './AddUsersScreen';
import { keepNames, onUserEditEvent } from './editUser';
import { onAddUsersEvent } from './inviteUsers';
import { UserEditScreen, userEditProps } from './UserEditScreen';
import { UserManagementScreen, userManagementProps } from './UserManagementScreen';

/** Who loses the right to manage users does not see the screen any more. */
const forManagers =
  <R,>(Screen: ComponentType<{ readonly route: R }>) =>
  ({ route }: { readonly route: R }) =>
    useSessionState(({ userAuxTeam }, userId) => mayManageUsers(userAuxTeam, userId)) ? (
      <Screen route={route} />
    ) : (
      <ListFace text={Labels.whatToDo.Forbidden} />
    );

const UserEditNavBar = ({ userId }: { readonly userId: UserId }) => {
  const user = useSessionState(({ userAuxTeam }) => profileOf(userAuxTeam, userId));
  return <TitleNavBar title={user && `${Labels.navigation.edit}: ${fullName(user)}`} />;
};

export const userManagementRows = {
  UserManagement: {
    screen: forManagers(screen(UserManagementScreen, userManagementProps)),
    header: () => <TitleNavBar leading="menu" title={Labels.navigation.userManagement} />,
    opens: 'Once',
  },
  InviteUsers: {
    screen: forManagers(screen(AddUsersScreen, addUsersProps, onAddUsersEvent)),
    header: () => <TitleNavBar title={Labels.navigation.inviteUsers} />,
    release: (_, { state }) => state.part('invitationForm').update(InvitationFormSyntax.left),
  },
  UserEdit: {
    prepare: ({ userId }, { state }) => {
      const { userAuxTeam, editedNames } = state.now();
      // Whoever was being edited when the app ended is not known yet.
      return profileOf(userAuxTeam, userId) || editedNames.has(userId) ? Effect.void : stayHere;
    },
    screen: forManagers(screen(UserEditScreen, userEditProps, onUserEditEvent)),
    header: ({ userId }) => <UserEditNavBar userId={userId} />,
    release: ({ userId }, session) => keepNames(session, userId),
  },
} satisfies ScreenRows;
