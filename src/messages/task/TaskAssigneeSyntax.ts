import type { UserId } from '../shared/Ids';
import type { TaskAssignee } from './TaskAssignee';

export const assignedUser = (assignee: TaskAssignee): UserId | undefined =>
  assignee.__tpe === 'Assigned' ? assignee.userId : undefined;

/** Returns the user that the task is assigned to, or the user who offers it. */
export const user = (assignee: TaskAssignee): UserId | undefined =>
  assignee.__tpe === 'Offered' ? assignee.by : assignedUser(assignee);

export const isOffered = (assignee: TaskAssignee): boolean => assignee.__tpe === 'Offered';
