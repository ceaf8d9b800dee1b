import { change, changeIn } from '../../core/change';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { Route } from '../../services/navigation/Route';
import { nothingChosen } from '../../session/Editable';
import * as EditableSyntax from '../../session/EditableSyntax';
import type { MainScreenState } from '../../session/MainScreenState';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import type { Session } from '../../session/Session';
import type { TaskFormState } from '../../session/TaskFormState';
import * as TaskStateSyntax from '../../session/TaskStateSyntax';
import { Avatar } from '../../ui/components/Avatar';
import { SearchNavBar } from '../../ui/components/SearchNavBar';
import { SelectorScreen, type SelectorScreenData, type SelectorScreenEvent } from '../../ui/components/SelectorScreen';
import { searchIn, withoutSearch } from '../../ui/components/searchIn';
import type { Action } from '../../ui/framework/component';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { nothingFound } from '../../ui/native/faces';

type SelectorRoute = Route<'UserSelector'>;

interface Choice {
  readonly user: UserInfo;
  /** The picture lies on this phone. */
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

/** Who is to do a task. */
export const UserSelectorScreen = PropsAndSignal<Data, UserSelectorEvent>()({
  displayName: 'UserSelectorScreen',
  render: ({ props, send }) => (
    <Users {...props} empty={nothingFound(() => send({ __tpe: 'SearchCleared' }))} signal={send} />
  ),
});

const changeForm = ({ state }: Session, by: (form: TaskFormState) => TaskFormState) =>
  state.part('tasks').update((tasks) => TaskStateSyntax.changeForm(tasks, by));

export const openUserSelector = (_: SelectorRoute, session: Session) => changeForm(session, withoutSearch);

export const userSelectorProps = (_: SelectorRoute, state: MainScreenState): Data => ({
  items: MainScreenStateSyntax.userList(state).map((user) => ({
    user,
    hasImage: UserInfoSyntax.hasAvatarIn(state.userAuxTeam.downloadedAvatars, user),
  })),
  selected: EditableSyntax.displayValue(TaskStateSyntax.topForm(state.tasks)?.formAssignees ?? nothingChosen),
  confirmLabel: Labels.navigation.select,
  requireSelection: true,
});

export const onUserSelectorEvent =
  (route: SelectorRoute, session: Session) =>
  (event: UserSelectorEvent): Action => {
    switch (event.__tpe) {
      case 'SelectedMultiple':
        return changeForm(session, (form) =>
          changeIn(form, 'formAssignees', (held) => change(held, { edit: event.keys })),
        );
      case 'SelectedConfirmed':
        return Effect.andThen(
          changeForm(session, (form) => changeIn(form, 'formAssignees', EditableSyntax.toEditable)),
          session.runtime.navigator.leave(route),
        );
      case 'SearchCleared':
        return openUserSelector(route, session);
      default:
        return Effect.sync(() => Logger.warn("This shouldn't display - taskUserSelector."));
    }
  };

const noSearch = { searchOpen: false };
export const userSelectorHeader = (_: SelectorRoute, session: Session) => (
  <SearchNavBar
    leading="back"
    title={Labels.navigation.team}
    of={({ tasks }) => TaskStateSyntax.topForm(tasks) ?? noSearch}
    signal={(event) => changeForm(session, searchIn(event))}
  />
);
