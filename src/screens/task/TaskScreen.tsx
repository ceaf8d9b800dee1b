import { View } from 'react-native';
import { isOutdated } from '../../core/QueryPagingService';
import type { UserId } from '../../messages/shared/Ids';
import type { Route } from '../../services/navigation/Route';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import * as TaskStateSyntax from '../../session/TaskStateSyntax';
import { ActionButtons, filterButton } from '../../ui/components/ActionButtons';
import { ActiveFilters } from '../../ui/components/ActiveFilters';
import { withoutSearch } from '../../ui/components/searchIn';
import { TaskList } from '../../ui/components/TaskList';
import type { Action } from '../../ui/framework/component';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { Container } from '../../ui/style/Container';
import { Icons } from '../../ui/style/Icons';
import { newTask } from './openTaskForm';

export interface TaskScreen extends TaskList {
  readonly searchText?: string | undefined;
  /** The name of the saved query that the list answers. */
  readonly queryName?: string | undefined;
}
type TaskScreenEvent = 'LoadMoreTasks' | 'ClearSearch' | 'ClearQuery';

export const taskScreenProps = (_: Route<'Tasks'>, state: MainScreenState, currentUserId: UserId): TaskScreen => {
  const { tasks, userAuxTeam, configuration, addressBook } = state;
  return {
    tasks: tasks.taskList.items,
    isOutdated: isOutdated(tasks.taskList),
    users: userAuxTeam.users,
    currentUserId,
    skills: configuration.skills,
    addressBookId: addressBook.addressBookId,
    pages: tasks.taskList.pages,
    searchText: tasks.searchText,
    queryName: TaskStateSyntax.selectedQuery(tasks)?.label,
  };
};

export const onTaskScreenEvent =
  (_: Route<'Tasks'>, { taskList }: Session) =>
  (event: TaskScreenEvent): Action =>
    ({
      LoadMoreTasks: taskList.loadMore,
      ClearSearch: taskList.search(withoutSearch),
      ClearQuery: taskList.selectQuery(),
    })[event];

/** The tasks that the user has to see to, and what leads to others. */
export const TaskScreen = PropsAndSignal<TaskScreen, TaskScreenEvent>()({
  displayName: 'TaskScreen',
  render: ({ props: { searchText, queryName, ...list }, navigator, send }) => {
    const { clearFilter, clearSearch, nothingFound } = Labels.list;
    const filters = [
      { text: queryName, clearLabel: clearFilter, clear: () => send('ClearQuery') },
      { text: searchText && `“${searchText}”`, clearLabel: clearSearch, clear: () => send('ClearSearch') },
    ];
    const last = filters.filter(({ text }) => text).at(-1);
    return (
      <View style={Container.screen}>
        <ActiveFilters filters={filters} />
        <TaskList
          {...list}
          topFor={`${queryName} ${searchText}`}
          empty={
            last
              ? { text: nothingFound, next: { title: last.clearLabel, press: last.clear } }
              : { text: Labels.task.nothingDue }
          }
          onMore={() => send('LoadMoreTasks')}
        />
        <ActionButtons
          buttons={[
            filterButton(queryName, () => navigator.push({ __tpe: 'TaskQueryFilter' })),
            { icon: Icons.add, label: Labels.navigation.addNewTask, press: () => newTask(navigator) },
          ]}
        />
      </View>
    );
  },
});
