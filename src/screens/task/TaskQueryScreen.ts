import { Effect } from '../../effect';
import type { SavedQueryId } from '../../messages/shared/Ids';
import type { Route } from '../../services/navigation/Route';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import type { SavedTaskQuery } from '../../session/TaskState';
import * as TaskStateSyntax from '../../session/TaskStateSyntax';
import { SelectorScreen, type SelectorScreenData, type SelectorScreenEvent } from '../../ui/components/SelectorScreen';
import { Labels } from '../../ui/labels/Labels';

/** Chooses which tasks are listed. */
export const TaskQueryScreen = SelectorScreen<SavedQueryId, SavedTaskQuery>({
  key: ({ queryId }) => queryId,
  text: ({ label }) => label,
});

export const taskQueryProps = (
  _: Route<'TaskQueryFilter'>,
  { tasks }: MainScreenState,
): SelectorScreenData<SavedQueryId, SavedTaskQuery> => ({
  items: [...tasks.savedQueries.values()],
  chosen: TaskStateSyntax.selectedQuery(tasks)?.queryId,
  emptyLabel: Labels.task.assignedToMe,
});

export const onTaskQueryEvent =
  (route: Route<'TaskQueryFilter'>, { taskList, runtime }: Session) =>
  (event: SelectorScreenEvent<SavedQueryId>) =>
    Effect.andThen(
      taskList.selectQuery(event.__tpe === 'SelectedSingle' ? event.key : undefined),
      runtime.navigator.leave(route),
    );
