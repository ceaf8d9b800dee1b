import { boolean, either, instant, optional, set, type Type, taggedUnion, text } from '../../core/Codec';
import { CallSessionReleaseCause } from '../call/CallSessionReleaseCause';
import { MissedCallCandidate } from '../call/MissedCallCandidate';
import { HashTag } from '../shared/HashTag';
import { CallSessionId, CommunicationMessageId } from '../shared/Ids';
import { ForwardStatus } from './ForwardStatus';

/** The result of a task that a user has closed. */
export const ManualResultType = taggedUnion('ManualResultType', {
  Completed: { cancelled: boolean, hashTag: set(HashTag) },
});
export type ManualResultType = Type<typeof ManualResultType>;

/** The session in which a call was continued after it was forwarded or transferred. */
export const CallContinuation = taggedUnion('CallContinuation', {
  ForwardedTo: { sessionId: CallSessionId },
  TransferredTo: { sessionId: CallSessionId, withConsultation: boolean },
});
export type CallContinuation = Type<typeof CallContinuation>;

/** The result of a closed task. */
export const TaskResultType = taggedUnion('TaskResultType', {
  Completed: ManualResultType.members.Completed,
  MissedCallCompleted: { wasCalledBack: boolean },
  CallTaskCompleted: {
    ringing: optional(instant),
    /** `L`: why the call was not answered. `R`: when the call was answered. */
    answered: either(CallSessionReleaseCause, instant),
    terminated: instant,
    byCaller: boolean,
    closedManually: optional(ManualResultType),
    missedCall: optional(MissedCallCandidate),
    continuation: optional(CallContinuation),
    forwardStatus: optional(ForwardStatus),
  },
  ChatCompleted: { lastMessage: CommunicationMessageId, hashTags: set(HashTag) },
  SMSTaskCompleted: { completedAt: instant, failure: optional(text), cancelled: boolean },
  CallTaskFailed: { failedAt: instant, reason: optional(text) },
  CallNotConnected: { rsn: text },
});
export type TaskResultType = Type<typeof TaskResultType>;
