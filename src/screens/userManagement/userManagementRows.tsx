import type { ComponentType } from 'react';
import { View } from 'react-native';
import { change } from '../../core/change';
import { Effect } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import { fullName } from '../../messages/user/UserInfoSyntax';
import { initialInvitationForm } from '../../session/InvitationForm';
import { mayManageUsers, profileOf } from '../../session/UserAuxTeamStateSyntax';
import { CounterDrawerButton, MainScreenNavBar, NavBarTitle } from '../../ui/components/MainScreenNavBar';
import { screen } from '../../ui/framework/kinds';
import { type ScreenRows, stayHere } from '../../ui/framework/ScreenRow';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { ListFace } from '../../ui/native/ListFace';
import { Container } from '../../ui/style/Container';
import { AddUsersScreen, addUsersProps } from './AddUsersScreen';
import { onUserEditEvent } from './editUser';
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
      <View style={Container.screen}>
        <ListFace text={Labels.whatToDo.Forbidden} />
      </View>
    );

const UserEditTitle = ({ userId }: { readonly userId: UserId }) => {
  const user = useSessionState(({ userAuxTeam }) => profileOf(userAuxTeam, userId));
  return <NavBarTitle>{user ? `${Labels.navigation.edit}: ${fullName(user)}` : ''}</NavBarTitle>;
};

export const userManagementRows = {
  UserManagement: {
    screen: forManagers(screen(UserManagementScreen, userManagementProps)),
    header: () => (
      <MainScreenNavBar leading="menu">
        <NavBarTitle>{Labels.navigation.userManagement}</NavBarTitle>
        <CounterDrawerButton />
      </MainScreenNavBar>
    ),
    opens: 'Once',
  },
  InviteUsers: {
    screen: forManagers(screen(AddUsersScreen, addUsersProps, onAddUsersEvent)),
    header: () => (
      <MainScreenNavBar leading="back">
        <NavBarTitle>{Labels.navigation.inviteUsers}</NavBarTitle>
        <CounterDrawerButton />
      </MainScreenNavBar>
    ),
    release: (_, { state }) => state.update((held) => change(held, { invitationForm: initialInvitationForm })),
  },
  UserEdit: {
    prepare: ({ userId }, { state }) => (profileOf(state.now().userAuxTeam, userId) ? Effect.void : stayHere),
    screen: forManagers(screen(UserEditScreen, userEditProps, onUserEditEvent)),
    header: ({ userId }) => (
      <MainScreenNavBar leading="back">
        <UserEditTitle userId={userId} />
        <CounterDrawerButton />
      </MainScreenNavBar>
    ),
  },
} satisfies ScreenRows;
