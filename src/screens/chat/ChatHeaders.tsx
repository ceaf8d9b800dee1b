import { View } from 'react-native';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { Route } from '../../services/navigation/Route';
import { CounterDrawerButton, MainScreenNavBar, NavBarStyle, NavBarTitle } from '../../ui/components/MainScreenNavBar';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';

/** Names the colleague. */
export const UserHeader = ({ userId }: Route<'UserSingle'>) => {
  const user = useSessionState(({ userAuxTeam }) => userAuxTeam.users.get(userId));
  return (
    <MainScreenNavBar leading="back">
      {user ? <NavBarTitle>{UserInfoSyntax.fullName(user)}</NavBarTitle> : <View style={NavBarStyle.titleBox} />}
    </MainScreenNavBar>
  );
};

/** Names the room, and how many are in it. */
export const RoomHeader = ({ roomId }: Route<'GroupSingle'>) => {
  const title = useSessionState(({ messaging: { rooms, roomMembers }, userAuxTeam: { users } }) => {
    const members = [...(roomMembers.get(roomId) ?? [])].filter((userId) => users.has(userId));
    return `${rooms.get(roomId)?.label ?? ''} (${members.length})`;
  });
  return (
    <MainScreenNavBar leading="back">
      <NavBarTitle>{title}</NavBarTitle>
      <CounterDrawerButton />
    </MainScreenNavBar>
  );
};

export const GroupsHeader = () => (
  <MainScreenNavBar leading="menu">
    <NavBarTitle>{Labels.navigation.groups}</NavBarTitle>
    <CounterDrawerButton />
  </MainScreenNavBar>
);
