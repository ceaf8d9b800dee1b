import { type Type, taggedUnion } from '../../core/Codec';
import { UserId } from '../shared/Ids';

/** Whether a task is assigned to a user, offered to others by a user, or unassigned. */
export const TaskAssignee = taggedUnion('TaskAssignee', {
  Assigned: { userId: UserId },
  UnAssigned: {},
  Offered: { by: UserId },
});
export type TaskAssignee = Type<typeof TaskAssignee>;
