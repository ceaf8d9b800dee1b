import { Effect } from '../effect';
import { boolean, enumeration, optional, record, type Type, text } from './Codec';

/** Why a request failed, in terms that matter to the user. */
const FailureReason = enumeration(
  'FailureReason',
  /** The response was lost. The request may have succeeded. */
  'Unanswered',
  /** The request had no effect: no server was reached, a later check found no result, or it only reads data. */
  'NotArrived',
  /** The user is not signed in, or the service rejects the user's credentials. */
  'SignedOut',
  /** The user lacks the permission. */
  'Forbidden',
  /** The item was removed or has changed, usually because a colleague acted first. */
  'Overtaken',
  'Refused',
  /** The file to upload is larger than the service allows. */
  'TooLarge',
  /** The file to upload is no longer on the device. */
  'FileGone',
  /** No app on the device opens files of this type. */
  'NoApp',
  /** Any other failure, such as a server error or an invalid response. */
  'Broken',
);
export type FailureReason = Type<typeof FailureReason>;

/** A failed request: the reason to tell the user, and details for the log. */
export const RequestFailure = record('RequestFailure', {
  reason: FailureReason,
  message: text,
  /** A retry got an error response. The first attempt may have succeeded, although its response was lost. */
  isRepeat: optional(boolean),
});
export type RequestFailure = Type<typeof RequestFailure>;

const retryableReasons: ReadonlySet<FailureReason> = new Set<FailureReason>(['Unanswered', 'NotArrived', 'Broken']);
/** Whether retrying is pointless. A retry helps only after a lost connection, a lost response or a server error. */
export const isRefusal = ({ reason }: RequestFailure): boolean => !retryableReasons.has(reason);

/** Returns `none` if the service responds with 404. It may do so instead of sending an empty list or response. */
export const orIfNotFound = <A>(request: Effect.Effect<A, RequestFailure>, none: A) =>
  Effect.catch(request, (failure) => (failure.reason === 'Overtaken' ? Effect.succeed(none) : Effect.fail(failure)));
