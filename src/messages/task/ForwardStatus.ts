import { type Type, taggedUnion } from '../../core/Codec';
import { TaskId } from '../shared/Ids';

/** The status of a forwarded call. */
export const ForwardStatus = taggedUnion('ForwardStatus', {
  CallQueued: {},
  /** A team member has resolved the call. `by` is the task in which this happened. */
  CallSolved: { by: TaskId },
  /** The call was missed. `callBack` is the new task for calling back. */
  CallBack: { callBack: TaskId },
});
export type ForwardStatus = Type<typeof ForwardStatus>;
