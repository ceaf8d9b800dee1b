import { View } from 'react-native';
import { change } from '../../core/change';
import { Effect } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import { managesUsers } from '../../messages/user/UserInfoSyntax';
import type { Route } from '../../services/navigation/Route';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { initialTeamScreenFilter } from '../../session/TeamScreenFilter';
import { ownProfile } from '../../session/UserAuxTeamStateSyntax';
import { ActionBar } from '../../ui/components/ActionBar';
import { NoUsersDisplay } from '../../ui/components/NoUsersDisplay';
import type { Action } from '../../ui/framework/component';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { QvLoader } from '../../ui/native/QvLoader';
import { Container } from '../../ui/style/Container';
import { Icons } from '../../ui/style/Icons';
import type { Team } from './teamEntries';
import { UserList } from './UserList';

export interface TeamScreen extends Team {
  readonly usersLoaded: boolean;
}
export type TeamScreenEvent =
  /** The user wants to choose a contact to call. */
  | { readonly __tpe: 'CallPressed' }
  /** Nobody passes the search and the filter. */
  | { readonly __tpe: 'ShowEverybody' };

export const teamScreenProps = (
  _: Route<'Team'>,
  { userAuxTeam, teamFilter }: MainScreenState,
  userId: UserId,
): TeamScreen => ({
  users: userAuxTeam.users,
  currentUserId: userId,
  filter: teamFilter,
  localAvatarIds: userAuxTeam.downloadedAvatars,
  offHookUserIds: userAuxTeam.mobileOffHook,
  usersLoaded: userAuxTeam.usersLoaded,
});

/** The address book opens with only the contacts that can be called. */
const chooseWhomToCall = ({ runtime, state }: Session) =>
  Effect.gen(function* () {
    const { addressBook } = yield* state.get;
    const contacts = yield* runtime.addressBook.contactList(addressBook.addressBookId);
    yield* contacts.setCallableOnly(true);
    yield* runtime.navigator.push({ __tpe: 'AddressBook' });
  });

const mayInvite = (team: TeamScreen) => {
  const user = ownProfile(team, team.currentUserId);
  return user !== undefined && managesUsers(user);
};

export const onTeamScreenEvent =
  (_: Route<'Team'>, session: Session) =>
  (event: TeamScreenEvent): Action =>
    event.__tpe === 'CallPressed'
      ? chooseWhomToCall(session)
      : session.state.update((held) => change(held, { teamFilter: initialTeamScreenFilter }));

/** The colleagues, and what a user does first: find one, invite one, call somebody. */
export const TeamScreen = PropsAndSignal<TeamScreen, TeamScreenEvent>()({
  displayName: 'TeamScreen',
  render: ({ props, navigator, send }) => {
    const { usersLoaded, ...list } = props;
    if (!usersLoaded) {
      return (
        <View style={[Container.screen, Container.centered]}>
          <QvLoader {...QvLoader.blue} />
        </View>
      );
    }
    const alone = list.users.size <= 1;
    const buttons = [
      !alone && {
        icon: Icons.filter,
        label: Labels.navigation.filter,
        press: () => navigator.push({ __tpe: 'SkillSelector', mode: 'TeamFilter' }),
      },
      navigator.leadsTo('InviteUsers') &&
        mayInvite(props) && {
          icon: Icons.add,
          label: Labels.navigation.inviteUsers,
          press: () => navigator.push({ __tpe: 'InviteUsers' }),
        },
      navigator.leadsTo('AddressBook') && {
        icon: Icons.call,
        label: Labels.navigation.call,
        press: () => send({ __tpe: 'CallPressed' }),
      },
    ].filter((button) => button !== false);
    return (
      <View style={Container.screen}>
        {alone ? <NoUsersDisplay /> : <UserList {...list} signal={() => send({ __tpe: 'ShowEverybody' })} />}
        <ActionBar
          buttons={buttons.map(({ icon, label }) => ({ type: 'Press', icon, label }))}
          signal={({ index }) => buttons[index]!.press()}
        />
      </View>
    );
  },
});
