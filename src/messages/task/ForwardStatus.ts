import { family, type Type } from '../../core/Codec';
import { TaskId } from '../shared/Ids';

/** What became of a forwarded call. */
export const ForwardStatus = family('ForwardStatus', {
  CallQueued: {},
  /** Resolved by a team member, in that task. */
  CallSolved: { by: TaskId },
  /** Missed, with a task made to call back. */
  CallBack: { callBack: TaskId },
});
export type ForwardStatus = Type<typeof ForwardStatus>;
