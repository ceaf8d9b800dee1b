import { View } from 'react-native';
import { isOutdated } from '../../core/QueryPagingService';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { ActionButtons, makeFilterButton } from '../../ui/components/ActionButtons';
import { ActiveFilters } from '../../ui/components/search/ActiveFilters';
import { applySearchEvent, clearSearch } from '../../ui/components/search/applySearchEvent';
import { SearchNavBar } from '../../ui/components/search/SearchNavBar';
import { TaskList } from '../../ui/components/task/TaskList';
import { connectScreen, PropsAndSignal } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { Container } from '../../ui/style/Container';
import { Icons } from '../../ui/style/Icons';
import { openNewTaskForm } from './openTaskForm';

interface TaskScreen extends TaskList {
  readonly searchText?: string | undefined;
  /** The name of the saved query that filters the list. */
  readonly queryName?: string | undefined;
}
type TaskScreenEvent = 'LoadMoreTasks' | 'ClearSearch' | 'ClearQuery';

/** The task list, with a search, a filter by saved queries, and a button for a new task. */
const TaskScreen = PropsAndSignal<TaskScreen, TaskScreenEvent>()({
  displayName: 'TaskScreen',
  render: ({ props: { searchText, queryName, ...list }, navigator, send }) => {
    const { clearFilter, clearSearch, nothingFound, searchedFor } = Labels.list;
    const filters = [
      { text: queryName, clearLabel: clearFilter, clear: () => send('ClearQuery') },
      { text: searchText && searchedFor(searchText), clearLabel: clearSearch, clear: () => send('ClearSearch') },
    ];
    const last = filters.filter(({ text }) => text).at(-1);
    return (
      <View style={Container.screen}>
        <ActiveFilters filters={filters} />
        <TaskList
          {...list}
          scrollResetKey={`${queryName} ${searchText}`}
          searchText={searchText}
          empty={
            last
              ? { text: nothingFound, action: { title: last.clearLabel, onPress: last.clear } }
              : { text: Labels.task.nothingDue }
          }
          onLoadMore={() => send('LoadMoreTasks')}
        />
        <ActionButtons
          buttons={[
            makeFilterButton(queryName, () => navigator.push({ __tpe: 'TaskQueryFilter' })),
            { icon: Icons.add, label: Labels.navigation.addNewTask, onPress: () => openNewTaskForm(navigator) },
          ]}
        />
      </View>
    );
  },
});

export const taskScreen: ScreenDefinition<'Tasks'> = {
  prepare: (_, { taskList }) => taskList.open,
  screen: connectScreen(
    TaskScreen,
    (_, { tasks, userAuxTeam, configuration, addressBook }, currentUserId) => ({
      tasks: tasks.taskList.items,
      isOutdated: isOutdated(tasks.taskList),
      users: userAuxTeam.users,
      currentUserId,
      skills: configuration.skills,
      addressBookId: addressBook.addressBookId,
      pages: tasks.taskList.pages,
      searchText: tasks.searchText,
      queryName: TaskStateSyntax.selectedQuery(tasks)?.label,
    }),
    (_, { taskList }) =>
      (event) =>
        ({
          LoadMoreTasks: taskList.loadMore,
          ClearSearch: taskList.changeSearch(clearSearch),
          ClearQuery: taskList.selectQuery(),
        })[event],
  ),
  header: (_, { taskList }) => (
    <SearchNavBar
      leading="menu"
      title={Labels.navigation.tasks}
      getSearch={({ tasks }) => tasks}
      submitOnly
      signal={(event) => taskList.changeSearch(applySearchEvent(event))}
    />
  ),
  openMode: 'Once',
};
