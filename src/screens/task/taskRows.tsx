import { CounterDrawerButton } from '../../ui/components/CounterDrawerButton';
import { HashTagSelectorScreen } from '../../ui/components/HashTagSelectorScreen';
import { SearchNavBar } from '../../ui/components/SearchNavBar';
import { searchIn } from '../../ui/components/searchIn';
import { TitleNavBar } from '../../ui/components/TitleNavBar';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import { hashTagSelectorProps, onHashTagSelection, openHashTagSelector } from './hashTagSelector';
import { openTaskForm } from './openTaskForm';
import { onTaskCommentEvent, TaskCommentScreen, taskCommentProps } from './TaskCommentScreen';
import { leaveTaskDetail, mailOfTask, onTaskDetailEvent, TaskDetailScreen, taskDetailProps } from './TaskDetailScreen';
import { onTaskFormEvent, TaskForm, taskFormProps } from './TaskForm';
import { TaskHeader, TaskMenu } from './TaskHeader';
import { onTaskQueryEvent, TaskQueryScreen, taskQueryProps } from './TaskQueryScreen';
import { onTaskScreenEvent, TaskScreen, taskScreenProps } from './TaskScreen';
import {
  onUserSelectorEvent,
  openUserSelector,
  UserSelectorScreen,
  userSelectorHeader,
  userSelectorProps,
} from './userSelector';

export const taskRows = {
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
    header: () => <TitleNavBar />,
  },
  TaskDetail: {
    instead: mailOfTask,
    prepare: ({ taskId, workspaceId }, { openTasks }) => openTasks.open(taskId, workspaceId),
    screen: screen(TaskDetailScreen, taskDetailProps, onTaskDetailEvent),
    header: ({ taskId }) => (
      <TaskHeader taskId={taskId}>
        <TaskMenu taskId={taskId} />
      </TaskHeader>
    ),
    noticeTop: 0,
    release: leaveTaskDetail,
  },
  TaskComments: {
    screen: screen(TaskCommentScreen, taskCommentProps, onTaskCommentEvent),
    header: ({ taskId }) => (
      <TaskHeader taskId={taskId}>
        <CounterDrawerButton />
      </TaskHeader>
    ),
    noticeTop: 0,
  },
  TaskCompleteWithHashTags: {
    prepare: openHashTagSelector,
    screen: screen(HashTagSelectorScreen, hashTagSelectorProps, onHashTagSelection),
    header: () => <TitleNavBar />,
  },
  TaskAdd: {
    prepare: openTaskForm,
    screen: screen(TaskForm, taskFormProps, onTaskFormEvent),
    header: ({ followUpOf }) => {
      const { addTaskFollowUp, addNewTask } = Labels.navigation;
      return <TitleNavBar title={followUpOf ? addTaskFollowUp : addNewTask} />;
    },
  },
  TaskEdit: {
    prepare: openTaskForm,
    screen: screen(TaskForm, taskFormProps, onTaskFormEvent),
    header: () => <TitleNavBar />,
  },
  UserSelector: {
    prepare: openUserSelector,
    screen: screen(UserSelectorScreen, userSelectorProps, onUserSelectorEvent),
    header: userSelectorHeader,
  },
} satisfies ScreenRows;
