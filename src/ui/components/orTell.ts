import { Logger } from '../../core/Logger';
import type { FailureReason } from '../../core/RequestFailure';
import { Effect } from '../../effect';
import type { NoticeOptions } from '../../services/Notices';
import type { SessionContext } from '../../session/SessionContext';
import { Labels } from '../labels/Labels';

type Host = Pick<SessionContext, 'notices'>;

const reasonOf = (failure: unknown): FailureReason =>
  typeof failure === 'object' && failure !== null && 'reason' in failure ? (failure.reason as FailureReason) : 'Broken';

/** What was not done, and what to do about it. Without an answer, nobody knows whether it was. */
export const failureText = (notDone: string, reason: FailureReason) =>
  reason === 'Unanswered' ? Labels.noAnswer.atAll : `${notDone} ${Labels.whatToDo[reason]}`;

/** A press may lead to where something can be done about it. */
export const tellFailure = ({ notices }: Host, notDone: string, failure: unknown, options?: NoticeOptions) =>
  notices.tell(failureText(notDone, reasonOf(failure)), options);

/**
 * Runs what the user asked for, and yields whether it was done. If it was not, the user is told so, also when it is not the
 * first time, and the failure is logged under the last text; as an error, unless another level is given.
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
