import { change } from '../../core/change';
import { Effect } from '../../effect';
import type { HashTagId } from '../../messages/shared/Ids';
import type { Route } from '../../services/navigation/Route';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import type { Session } from '../../session/Session';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { HashTagSelectorScreen } from '../../ui/components/HashTagSelectorScreen';
import { TitleNavBar } from '../../ui/components/TitleNavBar';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRow } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import { completeTask } from './taskActions';

const choose = ({ state }: Session, completionHashTags: ReadonlySet<HashTagId>) =>
  state.part('tasks').update((tasks) => change(tasks, { completionHashTags }));

/** Closes the task, then this screen. If the task cannot be closed, the screen stays open with its selection. */
const confirm = (route: Route<'TaskCompleteWithHashTags'>, session: Session) =>
  Effect.gen(function* () {
    const { tasks } = yield* session.state.get;
    const task = TaskStateSyntax.findTask(tasks, route.taskId);
    if (task && !(yield* completeTask(session, task, tasks.completionHashTags, 'Unable to close task'))) return;
    yield* session.runtime.navigator.leave(route);
  });

/** Selects the hashtags with which a task is closed. */
export const hashTagSelector: ScreenRow<'TaskCompleteWithHashTags'> = {
  prepare: (_, session) => choose(session, new Set()),
  screen: screen(
    HashTagSelectorScreen,
    ({ taskId }, state) => ({
      items: MainScreenStateSyntax.offeredCloseHashTags(state, taskId),
      selected: state.tasks.completionHashTags,
      requireSelection: true,
      confirmLabel: Labels.navigation.completeTask,
    }),
    (route, session) => (event) => {
      if (event.__tpe === 'SelectedMultiple') return choose(session, event.keys);
      return event.__tpe === 'SelectedConfirmed' ? confirm(route, session) : Effect.void;
    },
  ),
  header: () => <TitleNavBar onlyHeard title={Labels.navigation.completeTask} />,
  opens: 'Anew',
  // Clears the selection, because all tasks share it and another task's selector may be open below.
  release: (_, session) => choose(session, new Set()),
};
