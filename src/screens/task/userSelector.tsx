import { change, changeIn } from '../../core/change';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { nothingChosen } from '../../session/Editable';
import * as EditableSyntax from '../../session/EditableSyntax';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import type { Session } from '../../session/Session';
import type { TaskFormState } from '../../session/task/TaskFormState';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { Avatar } from '../../ui/components/Avatar';
import { SearchNavBar } from '../../ui/components/SearchNavBar';
import { SelectorScreen, type SelectorScreenData, type SelectorScreenEvent } from '../../ui/components/SelectorScreen';
import { searchIn, withoutSearch } from '../../ui/components/searchIn';
import { PropsAndSignal, screen } from '../../ui/framework/kinds';
import type { ScreenRow } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import { nothingFound } from '../../ui/native/faces';

interface Choice {
  readonly user: UserInfo;
  /** Whether the user's avatar is stored on the device. */
  readonly hasImage: boolean;
}
type Data = SelectorScreenData<UserId, Choice>;
type UserSelectorEvent = SelectorScreenEvent<UserId> | { readonly __tpe: 'SearchCleared' };

const Users = SelectorScreen<UserId, Choice>({
  key: ({ user }) => user.id,
  text: ({ user }) => UserInfoSyntax.fullName(user),
  sortBy: ({ user }) => user.lastName,
  mark: ({ user, hasImage }) => <Avatar userId={user.id} hasImage={hasImage} />,
});

/** Selects the assignees of a task. */
const UserSelectorScreen = PropsAndSignal<Data, UserSelectorEvent>()({
  displayName: 'UserSelectorScreen',
  render: ({ props, send }) => (
    <Users {...props} empty={nothingFound(() => send({ __tpe: 'SearchCleared' }))} signal={send} />
  ),
});

const noSearch = { searchOpen: false };
const changeForm = ({ state }: Session, by: (form: TaskFormState) => TaskFormState) =>
  state.part('tasks').update((tasks) => TaskStateSyntax.changeForm(tasks, by));

export const userSelector: ScreenRow<'UserSelector'> = {
  prepare: (_, session) => changeForm(session, withoutSearch),
  screen: screen(
    UserSelectorScreen,
    (_, state) => ({
      items: MainScreenStateSyntax.userList(state).map((user) => ({
        user,
        hasImage: UserInfoSyntax.hasAvatarIn(state.userAuxTeam.downloadedAvatars, user),
      })),
      selected: EditableSyntax.displayValue(TaskStateSyntax.topForm(state.tasks)?.formAssignees ?? nothingChosen),
      confirmLabel: Labels.navigation.select,
      requireSelection: true,
      searchText: TaskStateSyntax.topForm(state.tasks)?.searchText,
    }),
    (route, session) => (event) => {
      switch (event.__tpe) {
        case 'SelectedMultiple':
          return changeForm(session, (form) =>
            changeIn(form, 'formAssignees', (chosen) => change(chosen, { edit: event.keys })),
          );
        case 'SelectedConfirmed':
          return Effect.andThen(
            changeForm(session, (form) => changeIn(form, 'formAssignees', EditableSyntax.toEditable)),
            session.runtime.navigator.leave(route),
          );
        case 'SearchCleared':
          return changeForm(session, withoutSearch);
        default:
          return Effect.sync(() => Logger.warn("This shouldn't display - taskUserSelector."));
      }
    },
  ),
  header: (_, session) => (
    <SearchNavBar
      leading="back"
      title={Labels.navigation.team}
      of={({ tasks }) => TaskStateSyntax.topForm(tasks) ?? noSearch}
      signal={(event) => changeForm(session, searchIn(event))}
    />
  ),
};
