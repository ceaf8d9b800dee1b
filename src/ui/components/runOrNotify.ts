import { Logger } from '../../core/Logger';
import type { FailureReason } from '../../core/RequestFailure';
import { Effect } from '../../effect';
import type { NoticeOptions } from '../../services/NoticeService';
import type { SessionContext } from '../../session/SessionContext';
import { Labels } from '../labels/Labels';

type Host = Pick<SessionContext, 'notices'>;

const getFailureReason = (failure: unknown): FailureReason =>
  typeof failure === 'object' && failure !== null && 'reason' in failure ? (failure.reason as FailureReason) : 'Broken';

/** Adds advice for the user to `notDone`. If the response was lost, says that the request may have succeeded. */
export const makeFailureText = (notDone: string, reason: FailureReason) =>
  reason === 'Unanswered' ? Labels.noAnswer.atAll : `${notDone} ${Labels.whatToDo[reason]}`;

/** Shows a notice about a failure. With `options`, the notice can lead to the screen where the user can retry. */
export const notifyFailure = ({ notices }: Host, notDone: string, failure: unknown, options?: NoticeOptions) =>
  notices.showNotice(makeFailureText(notDone, getFailureReason(failure)), options);

/**
 * Runs work that the user asked for, and returns whether it succeeded. If not, logs the failure as `logMessage` and shows a
 * notice that begins with `notDone`. Removes an earlier notice first, so that the user notices a repeated failure.
 */
export const runOrNotify = (
  host: Host,
  work: Effect.Effect<unknown, unknown>,
  notDone: string,
  logMessage: string,
  log = Logger.error,
): Effect.Effect<boolean> =>
  Effect.matchEffect(Effect.andThen(host.notices.removeStartingWith(notDone), work), {
    onSuccess: () => Effect.as(host.notices.removeStartingWith(notDone), true),
    onFailure: (failure) => {
      log(logMessage, failure);
      return Effect.as(notifyFailure(host, notDone, failure), false);
    },
  });
