import { useContext } from 'react';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { isAndroid } from '../../platform/Platform';
import type { Route } from '../../services/navigation/Route';
import * as CallingStateSyntax from '../../session/call/CallingStateSyntax';
import * as UserAuxTeamStateSyntax from '../../session/team/UserAuxTeamStateSyntax';
import { startCall } from '../../ui/components/call/startCall';
import {
  MainScreenNavBar,
  NavBarStyle,
  NavBarTitle,
  useBarTextStyle,
} from '../../ui/components/navBar/MainScreenNavBar';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { TouchableIcon } from '../../ui/components/TouchableIcon';
import { CurrentSession, useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { Icons } from '../../ui/style/Icons';

/** Calls the colleague. Hidden during a call with them, and on Android if the user calls with the phone's dialler. */
const CallColleagueButton = ({ userId }: Route<'UserSingle'>) => {
  const session = useContext(CurrentSession);
  const party = { __tpe: 'UserEndPoint', userId } as const;
  const canCall = useSessionState(
    ({ userAuxTeam, calling }, me) =>
      userId !== me &&
      userAuxTeam.users.has(userId) &&
      !(isAndroid && UserAuxTeamStateSyntax.isGsmMode(userAuxTeam, me)) &&
      !CallingStateSyntax.findCallWith(calling, party),
  );
  return (
    <TouchableIcon
      aria-label={Labels.navigation.call}
      glyph={Icons.call}
      iconStyle={useBarTextStyle()}
      boxStyle={NavBarStyle.iconBox}
      enabled={canCall}
      ignoreWhileBusy
      signal={() => startCall(session, party)}
    />
  );
};

/** The title for an unknown user or room. Empty while loading, because the user or room may still arrive. */
const getFallbackTitle = (usersLoaded: boolean, name: string) => (usersLoaded ? name : '');

/** The navigation bar of a private chat: the colleague's name and a button to call them. */
export const UserHeader = (route: Route<'UserSingle'>) => {
  const name = useSessionState(({ userAuxTeam: { users, usersLoaded } }) => {
    const user = users.get(route.userId);
    return user ? UserInfoSyntax.fullName(user) : getFallbackTitle(usersLoaded, Labels.chat.noSuchUser);
  });
  return (
    <MainScreenNavBar leading="back">
      <NavBarTitle>{name}</NavBarTitle>
      <CallColleagueButton {...route} />
    </MainScreenNavBar>
  );
};

/** The navigation bar of a group room: its name and the number of its members. */
export const RoomHeader = ({ roomId }: Route<'GroupSingle'>) => {
  const title = useSessionState(({ messaging: { rooms, roomMembers }, userAuxTeam: { users, usersLoaded } }) => {
    const members = [...(roomMembers.get(roomId) ?? [])].filter((userId) => users.has(userId));
    const room = rooms.get(roomId);
    return room ? `${room.label} (${members.length})` : getFallbackTitle(usersLoaded, Labels.chat.noSuchRoom);
  });
  return <TitleNavBar title={title} />;
};
