import { CounterDrawerButton, MainScreenNavBar, NavBarTitle } from '../../ui/components/MainScreenNavBar';
import { SearchNavBar } from '../../ui/components/SearchNavBar';
import { searchIn } from '../../ui/components/searchIn';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import { onTaskQueryEvent, TaskQueryScreen, taskQueryProps } from './TaskQueryScreen';
import { onTaskScreenEvent, TaskScreen, taskScreenProps } from './TaskScreen';

export const taskRows: ScreenRows = {
  Tasks: {
    prepare: (_, { taskList }) => taskList.open,
    screen: screen(TaskScreen, taskScreenProps, onTaskScreenEvent),
    header: (_, { taskList }) => (
      <SearchNavBar
        leading="menu"
        title={Labels.navigation.tasks}
        of={({ tasks }) => tasks}
        submitOnly
        signal={(event) => taskList.search(searchIn(event))}
      />
    ),
    opens: 'Once',
  },
  TaskQueryFilter: {
    screen: screen(TaskQueryScreen, taskQueryProps, onTaskQueryEvent),
    header: () => (
      <MainScreenNavBar leading="back">
        <NavBarTitle>{''}</NavBarTitle>
        <CounterDrawerButton />
      </MainScreenNavBar>
    ),
  },
};
