import { Effect } from '../../effect';
import type { SavedQueryId } from '../../messages/shared/Ids';
import type { SavedTaskQuery } from '../../session/task/TaskState';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { SelectorScreen } from '../../ui/components/select/SelectorScreen';
import { connectScreen } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';

/** Lets the user select a saved query as the filter of the task list. */
const TaskQueryScreen = SelectorScreen<SavedQueryId, SavedTaskQuery>({
  key: ({ queryId }) => queryId,
  text: ({ label }) => label,
});

export const taskQueryScreen: ScreenDefinition<'TaskQueryFilter'> = {
  screen: connectScreen(
    TaskQueryScreen,
    (_, { tasks }) => ({
      items: [...tasks.savedQueries.values()],
      selectedKey: TaskStateSyntax.selectedQuery(tasks)?.queryId,
      emptyLabel: Labels.task.assignedToMe,
    }),
    (route, { taskList, runtime }) =>
      (event) =>
        Effect.andThen(
          taskList.selectQuery(event.__tpe === 'SelectedSingle' ? event.key : undefined),
          runtime.navigator.closeIfVisible(route),
        ),
  ),
  header: () => <TitleNavBar isVisuallyHidden title={Labels.navigation.filtering} />,
};
