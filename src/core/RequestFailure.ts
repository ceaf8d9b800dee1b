/** What a failure means to the user. */
export type FailureReason =
  /** No server could be reached, or the answer was lost: then it may have been done all the same. */
  | 'Unanswered'
  /** The service does not know the user any more. */
  | 'SignedOut'
  /** The user may not do this. */
  | 'Forbidden'
  /** What it is about is gone or has changed: mostly somebody else was quicker. */
  | 'Overtaken'
  | 'Refused'
  /** The file that was to be sent is not on this phone any more. */
  | 'FileGone'
  /** The service failed, or its answer makes no sense. */
  | 'Broken';

/** Why something that the server was asked for did not succeed. */
export interface RequestFailure {
  readonly reason: FailureReason;
  /** For logs. */
  readonly message: string;
  /** Refused only when it was sent again, after a lost answer: the first one may have been carried out. */
  readonly isRepeat?: true;
}

/** The service has said no. Otherwise it was silent or failed, and another try may go better. */
export const isRefusal = ({ reason }: RequestFailure): boolean => reason !== 'Unanswered' && reason !== 'Broken';
