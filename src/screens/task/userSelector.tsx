import { change, changeField } from '../../core/change';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { emptySelection } from '../../session/Editable';
import * as EditableSyntax from '../../session/EditableSyntax';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import type { Session } from '../../session/Session';
import type { TaskFormState } from '../../session/task/TaskFormState';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { Avatar } from '../../ui/components/Avatar';
import { applySearchEvent, clearSearch } from '../../ui/components/search/applySearchEvent';
import { SearchNavBar } from '../../ui/components/search/SearchNavBar';
import {
  SelectorScreen,
  type SelectorScreenData,
  type SelectorScreenEvent,
} from '../../ui/components/select/SelectorScreen';
import { connectScreen, PropsAndSignal } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { makeNoResultsPlaceholder } from '../../ui/native/list/placeholders';

interface SelectableUser {
  readonly user: UserInfo;
  /** Whether the user's avatar is stored on the device. */
  readonly hasImage: boolean;
}
type Data = SelectorScreenData<UserId, SelectableUser>;
type UserSelectorEvent = SelectorScreenEvent<UserId> | { readonly __tpe: 'SearchCleared' };

const Users = SelectorScreen<UserId, SelectableUser>({
  key: ({ user }) => user.id,
  text: ({ user }) => UserInfoSyntax.fullName(user),
  sortBy: ({ user }) => user.lastName,
  renderSymbol: ({ user, hasImage }) => <Avatar userId={user.id} hasImage={hasImage} />,
});

/** Lets the user select the assignees of a task. */
const UserSelectorScreen = PropsAndSignal<Data, UserSelectorEvent>()({
  displayName: 'UserSelectorScreen',
  render: ({ props, send }) => (
    <Users {...props} empty={makeNoResultsPlaceholder(() => send({ __tpe: 'SearchCleared' }))} signal={send} />
  ),
});

const noSearch = { searchOpen: false };
const updateTopForm = ({ state }: Session, by: (form: TaskFormState) => TaskFormState) =>
  state.part('tasks').update((tasks) => TaskStateSyntax.changeForm(tasks, by));

export const userSelector: ScreenDefinition<'UserSelector'> = {
  prepare: (_, session) => updateTopForm(session, clearSearch),
  screen: connectScreen(
    UserSelectorScreen,
    (_, state) => ({
      items: MainScreenStateSyntax.userList(state).map((user) => ({
        user,
        hasImage: UserInfoSyntax.hasStoredAvatar(state.userAuxTeam.downloadedAvatars, user),
      })),
      selected: EditableSyntax.displayValue(TaskStateSyntax.topForm(state.tasks)?.formAssignees ?? emptySelection),
      confirmLabel: Labels.navigation.select,
      requireSelection: true,
      searchText: TaskStateSyntax.topForm(state.tasks)?.searchText,
    }),
    (route, session) => (event) => {
      switch (event.__tpe) {
        case 'SelectedMultiple':
          return updateTopForm(session, (form) =>
            changeField(form, 'formAssignees', (chosen) => change(chosen, { edit: event.keys })),
          );
        case 'SelectedConfirmed':
          return Effect.andThen(
            updateTopForm(session, (form) => changeField(form, 'formAssignees', EditableSyntax.toEditable)),
            session.runtime.navigator.closeIfVisible(route),
          );
        case 'SearchCleared':
          return updateTopForm(session, clearSearch);
        default:
          return Effect.sync(() => Logger.warn("This shouldn't display - taskUserSelector."));
      }
    },
  ),
  header: (_, session) => (
    <SearchNavBar
      leading="back"
      title={Labels.navigation.team}
      getSearch={({ tasks }) => TaskStateSyntax.topForm(tasks) ?? noSearch}
      signal={(event) => updateTopForm(session, applySearchEvent(event))}
    />
  ),
};
