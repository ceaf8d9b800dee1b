import { View } from 'react-native';
import { change } from '../../core/change';
import { Effect } from '../../effect';
import type { SkillInfo } from '../../messages/config/SkillInfo';
import type { SkillId } from '../../messages/shared/Ids';
import { emptySelection } from '../../session/Editable';
import type { Session } from '../../session/Session';
import { initialTeamScreenFilter } from '../../session/team/TeamScreenFilter';
import * as UserAuxTeamStateSyntax from '../../session/team/UserAuxTeamStateSyntax';
import { ActionButtons, makeFilterButton } from '../../ui/components/ActionButtons';
import { NoUsersDisplay } from '../../ui/components/NoUsersDisplay';
import { ActiveFilters } from '../../ui/components/search/ActiveFilters';
import { applySearchEvent } from '../../ui/components/search/applySearchEvent';
import { SearchNavBar } from '../../ui/components/search/SearchNavBar';
import { connectScreen, PropsAndSignal } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { Loading } from '../../ui/native/Loading';
import { ListPlaceholder } from '../../ui/native/list/ListPlaceholder';
import { Container } from '../../ui/style/Container';
import { Icons } from '../../ui/style/Icons';
import type { Team } from './teamEntries';
import { UserList } from './UserList';

interface TeamScreen extends Team {
  readonly usersLoaded: boolean;
  readonly skills: ReadonlyMap<SkillId, SkillInfo>;
}
type TeamScreenEvent =
  /** The user wants to choose a contact and call them. */
  | { readonly __tpe: 'CallPressed' }
  /** Clears the search and the filter. Offered when no colleague matches them. */
  | { readonly __tpe: 'ShowEverybody' }
  | { readonly __tpe: 'ClearSkills' };

/** The colleagues, with buttons to filter them, to invite new ones and to call a contact. */
const TeamScreen = PropsAndSignal<TeamScreen, TeamScreenEvent>()({
  displayName: 'TeamScreen',
  render: ({ props, navigator, send }) => {
    const { usersLoaded, skills, ...list } = props;
    if (!usersLoaded) return <Loading />;
    const isAlone = list.users.size <= 1;
    const canInvite = UserAuxTeamStateSyntax.canManageUsers(props, props.currentUserId);
    const filterDescription = [...props.filter.skillFilter.value]
      .flatMap((id) => skills.get(id)?.label ?? [])
      .join(', ');
    const buttons = [
      !isAlone &&
        makeFilterButton(filterDescription, () => navigator.push({ __tpe: 'SkillSelector', mode: 'TeamFilter' })),
      canInvite && {
        icon: Icons.add,
        label: Labels.navigation.inviteUsers,
        onPress: () => navigator.push({ __tpe: 'InviteUsers' }),
      },
      {
        icon: Icons.call,
        label: Labels.navigation.call,
        onPress: () => send({ __tpe: 'CallPressed' }),
      },
    ].filter((button) => button !== false);
    return (
      <View style={Container.screen}>
        {!isAlone ? (
          <>
            <ActiveFilters
              filters={[
                {
                  text: filterDescription,
                  clearLabel: Labels.list.clearFilter,
                  clear: () => send({ __tpe: 'ClearSkills' }),
                },
              ]}
            />
            <UserList {...list} signal={() => send({ __tpe: 'ShowEverybody' })} />
          </>
        ) : canInvite ? (
          <NoUsersDisplay />
        ) : (
          <ListPlaceholder text={Labels.team.noColleagues} />
        )}
        <ActionButtons buttons={buttons} />
      </View>
    );
  },
});

/** Opens the address book in dial mode, which lists only the contacts that can be called. */
const openDialMode = ({ runtime, state }: Session) =>
  Effect.gen(function* () {
    const { addressBook } = yield* state.get;
    const contacts = yield* runtime.addressBook.contactList(addressBook.addressBookId);
    yield* contacts.setCallableOnly(true);
    yield* runtime.navigator.push({ __tpe: 'AddressBook' });
  });

export const teamScreen: ScreenDefinition<'Team'> = {
  prepare: (_, { state }) => state.part('teamFilter').set(initialTeamScreenFilter),
  screen: connectScreen(
    TeamScreen,
    (_, { userAuxTeam, teamFilter, configuration }, userId) => ({
      users: userAuxTeam.users,
      currentUserId: userId,
      filter: teamFilter,
      localAvatarIds: userAuxTeam.downloadedAvatars,
      offHookUserIds: userAuxTeam.mobileOffHook,
      usersLoaded: userAuxTeam.usersLoaded,
      skills: configuration.skills,
    }),
    (_, session) => (event) => {
      switch (event.__tpe) {
        case 'CallPressed':
          return openDialMode(session);
        case 'ShowEverybody':
          return session.state.part('teamFilter').set(initialTeamScreenFilter);
        case 'ClearSkills':
          return session.state.part('teamFilter').update((filter) => change(filter, { skillFilter: emptySelection }));
      }
    },
  ),
  header: (_, { state }) => (
    <SearchNavBar
      leading="menu"
      title={Labels.navigation.team}
      getSearch={({ teamFilter }) => teamFilter}
      signal={(event) => state.part('teamFilter').update(applySearchEvent(event))}
    />
  ),
  openMode: 'Once',
};
