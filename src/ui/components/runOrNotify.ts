import { Logger } from '../../core/Logger';
import type { FailureReason } from '../../core/RequestFailure';
import { Effect } from '../../effect';
import type { NoticeOptions } from '../../services/NoticeService';
import type { SessionContext } from '../../session/SessionContext';
import { Labels } from '../labels/Labels';

type Host = Pick<SessionContext, 'notices'>;

const getFailureReason = (failure: unknown): FailureReason =>
  typeof failure === 'object' && failure !== null && 'reason' in failure ? (failure.reason as FailureReason) : 'Broken';

/**
 * Makes the error message for a failed request: `whatFailed`, such as "Your message was not sent.", and advice for the
 * user. If the response was lost, the message says instead that the request may have succeeded.
 */
export const makeFailureText = (whatFailed: string, reason: FailureReason) =>
  reason === 'Unanswered' ? Labels.noAnswer.atAll : `${whatFailed} ${Labels.whatToDo[reason]}`;

/** Shows a notice about a failure. With `options`, the notice can lead to the screen where the user can retry. */
export const notifyFailure = ({ notices }: Host, whatFailed: string, failure: unknown, options?: NoticeOptions) =>
  notices.showNotice(makeFailureText(whatFailed, getFailureReason(failure)), options);

/**
 * Runs work that the user asked for, and returns whether it succeeded. Logs a failure with `logMessage`, and shows the
 * error message that `makeFailureText` makes from `whatFailed`. Removes an earlier notice about the same failure first,
 * so that the user notices a repeated one.
 */
export const runOrNotify = (
  host: Host,
  work: Effect.Effect<unknown, unknown>,
  whatFailed: string,
  logMessage: string,
  log = Logger.error,
  options?: NoticeOptions,
): Effect.Effect<boolean> =>
  Effect.matchEffect(Effect.andThen(host.notices.removeStartingWith(whatFailed), work), {
    onSuccess: () => Effect.as(host.notices.removeStartingWith(whatFailed), true),
    onFailure: (failure) => {
      log(logMessage, failure);
      return Effect.as(notifyFailure(host, whatFailed, failure, options), false);
    },
  });
