import { change } from '../../core/change';
import { Effect } from '../../effect';
import type { HashTagId } from '../../messages/shared/Ids';
import type { Route } from '../../services/navigation/Route';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import type { Session } from '../../session/Session';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { HashTagSelectorScreen } from '../../ui/components/select/HashTagSelectorScreen';
import { connectScreen } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { completeTask } from './taskActions';

const selectHashTags = ({ state }: Session, completionHashTags: ReadonlySet<HashTagId>) =>
  state.part('tasks').update((tasks) => change(tasks, { completionHashTags }));

/** Closes the task, then this screen. If the task cannot be closed, the screen stays open with its selection. */
const completeAndClose = (route: Route<'TaskCompleteWithHashTags'>, session: Session) =>
  Effect.gen(function* () {
    const { tasks } = yield* session.state.get;
    const task = TaskStateSyntax.findTask(tasks, route.taskId);
    if (task && !(yield* completeTask(session, task, tasks.completionHashTags, 'Unable to close task'))) return;
    yield* session.runtime.navigator.closeIfVisible(route);
  });

/** Lets the user select hashtags for a task and then closes the task. */
export const hashTagSelector: ScreenDefinition<'TaskCompleteWithHashTags'> = {
  prepare: (_, session) => selectHashTags(session, new Set()),
  screen: connectScreen(
    HashTagSelectorScreen,
    ({ taskId }, state) => ({
      items: MainScreenStateSyntax.offeredCloseHashTags(state, taskId),
      selected: state.tasks.completionHashTags,
      requireSelection: true,
      confirmLabel: Labels.navigation.completeTask,
    }),
    (route, session) => (event) => {
      if (event.__tpe === 'SelectedMultiple') return selectHashTags(session, event.keys);
      return event.__tpe === 'SelectedConfirmed' ? completeAndClose(route, session) : Effect.void;
    },
  ),
  header: () => <TitleNavBar isVisuallyHidden title={Labels.navigation.completeTask} />,
  openMode: 'Anew',
  // Clears the selection, because all tasks share it and another task's selector may be open below.
  cleanUp: (_, session) => selectHashTags(session, new Set()),
};
