import { boolean, enumeration, optional, record, type Type, text } from './Codec';

/** What a failure means to the user. */
const FailureReason = enumeration(
  'FailureReason',
  /** The answer was lost: it may have been done all the same. */
  'Unanswered',
  /** It was not done: no server was reached, or what has been heard since shows it. */
  'NotArrived',
  /** The service does not know the user any more. */
  'SignedOut',
  /** The user may not do this. */
  'Forbidden',
  /** What it is about is gone or has changed: mostly somebody else was quicker. */
  'Overtaken',
  'Refused',
  /** The file that was to be sent is not on this phone any more. */
  'FileGone',
  /** The service failed, or its answer makes no sense. */
  'Broken',
);
export type FailureReason = Type<typeof FailureReason>;

/** Why something that the server was asked for did not succeed. */
export const RequestFailure = record('RequestFailure', {
  reason: FailureReason,
  /** For logs. */
  message: text,
  /** Refused only when it was sent again, after a lost answer: the first one may have been carried out. */
  isRepeat: optional(boolean),
});
export type RequestFailure = Type<typeof RequestFailure>;

const mayStillGo: ReadonlySet<FailureReason> = new Set<FailureReason>(['Unanswered', 'NotArrived', 'Broken']);
/** The service has said no. Otherwise it was silent or failed, and another try may go better. */
export const isRefusal = ({ reason }: RequestFailure): boolean => !mayStillGo.has(reason);
