import { change } from '../../core/change';
import { Effect } from '../../effect';
import type { HashTagConfig } from '../../messages/config/HashTagConfig';
import type { HashTagId } from '../../messages/shared/Ids';
import type { Route } from '../../services/navigation/Route';
import type { MainScreenState } from '../../session/MainScreenState';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import type { Session } from '../../session/Session';
import * as TaskStateSyntax from '../../session/TaskStateSyntax';
import type { SelectorScreenData, SelectorScreenEvent } from '../../ui/components/SelectorScreen';
import type { Action } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';
import { completeTask } from './taskActions';

type SelectorRoute = Route<'TaskCompleteWithHashTags'>;

const choose = ({ state }: Session, completionHashTags: ReadonlySet<HashTagId>) =>
  state.part('tasks').update((tasks) => change(tasks, { completionHashTags }));

export const openHashTagSelector = (_: SelectorRoute, session: Session) => choose(session, new Set());

export const hashTagSelectorProps = (
  { taskId }: SelectorRoute,
  state: MainScreenState,
): SelectorScreenData<HashTagId, HashTagConfig> => ({
  items: MainScreenStateSyntax.offeredCloseHashTags(state, taskId),
  selected: state.tasks.completionHashTags,
  requireSelection: true,
  confirmLabel: Labels.navigation.completeTask,
});

/** Stays open, with the choice, while the task could not be closed. */
const confirm = (route: SelectorRoute, session: Session) =>
  Effect.gen(function* () {
    const { tasks } = yield* session.state.get;
    const task = TaskStateSyntax.findTask(tasks, route.taskId);
    if (task && !(yield* completeTask(session, task, tasks.completionHashTags, 'Unable to close task'))) return;
    yield* session.runtime.navigator.leave(route);
  });

export const onHashTagSelection =
  (route: SelectorRoute, session: Session) =>
  (event: SelectorScreenEvent<HashTagId>): Action => {
    if (event.__tpe === 'SelectedMultiple') return choose(session, event.keys);
    return event.__tpe === 'SelectedConfirmed' ? confirm(route, session) : Effect.void;
  };
