import { family, type Type } from '../../core/Codec';
import { UserId } from '../shared/Ids';

/** Who holds a task. */
export const TaskAssignee = family('TaskAssignee', {
  Assigned: { userId: UserId },
  UnAssigned: {},
  Offered: { by: UserId },
});
export type TaskAssignee = Type<typeof TaskAssignee>;
