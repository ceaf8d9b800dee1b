import { boolean, optional, record, type Type } from '../../core/Codec';
import { AssignableTo } from '../shared/AssignableTo';
import { UserId } from '../shared/Ids';
import { TaskDue } from '../shared/TaskDue';

/** The task that the service proposes for following up a missed call. */
export const MissedCallCandidate = record('MissedCallCandidate', {
  dueAt: TaskDue,
  assignableTo: optional(AssignableTo),
  assignTo: optional(UserId),
  completeWhenConnected: boolean,
});
export type MissedCallCandidate = Type<typeof MissedCallCandidate>;
