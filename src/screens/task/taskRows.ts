import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { hashTagSelector } from './hashTagSelector';
import { taskCommentScreen } from './TaskCommentScreen';
import { taskDetailScreen } from './TaskDetailScreen';
import { taskForm } from './TaskForm';
import { taskQueryScreen } from './TaskQueryScreen';
import { taskScreen } from './TaskScreen';
import { userSelector } from './userSelector';

export const taskRows = {
  Tasks: taskScreen,
  TaskQueryFilter: taskQueryScreen,
  TaskDetail: taskDetailScreen,
  TaskComments: taskCommentScreen,
  TaskCompleteWithHashTags: hashTagSelector,
  TaskAdd: taskForm,
  TaskEdit: taskForm,
  UserSelector: userSelector,
} satisfies ScreenRows;
