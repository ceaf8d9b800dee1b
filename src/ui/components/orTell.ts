import { Logger } from '../../core/Logger';
import type { FailureReason } from '../../core/RequestFailure';
import { Effect } from '../../effect';
import type { NoticeOptions } from '../../services/Notices';
import type { SessionContext } from '../../session/SessionContext';
import { Labels } from '../labels/Labels';

type Host = Pick<SessionContext, 'notices'>;

const reasonOf = (failure: unknown): FailureReason =>
  typeof failure === 'object' && failure !== null && 'reason' in failure ? (failure.reason as FailureReason) : 'Broken';

/** Adds advice for the user to `notDone`. If the response was lost, says that the request may have succeeded. */
export const failureText = (notDone: string, reason: FailureReason) =>
  reason === 'Unanswered' ? Labels.noAnswer.atAll : `${notDone} ${Labels.whatToDo[reason]}`;

/** Shows a notice about a failure. With `options`, the notice can lead to the screen where the user can retry. */
export const tellFailure = ({ notices }: Host, notDone: string, failure: unknown, options?: NoticeOptions) =>
  notices.tell(failureText(notDone, reasonOf(failure)), options);

/**
 * Runs work that the user asked for, and returns whether it succeeded. If not, logs the failure as `logged` and shows a
 * notice that begins with `notDone`. Removes an earlier notice first, so that the user notices a repeated failure.
 */
export const orTell = (
  host: Host,
  work: Effect.Effect<unknown, unknown>,
  notDone: string,
  logged: string,
  log = Logger.error,
): Effect.Effect<boolean> =>
  Effect.matchEffect(Effect.andThen(host.notices.takeBack(notDone), work), {
    onSuccess: () => Effect.as(host.notices.takeBack(notDone), true),
    onFailure: (failure) => {
      log(logged, failure);
      return Effect.as(tellFailure(host, notDone, failure), false);
    },
  });
