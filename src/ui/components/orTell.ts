import { Logger } from '../../core/Logger';
import type { FailureReason } from '../../core/RequestFailure';
import { Effect } from '../../effect';
import type { Notice } from '../../services/Notices';
import type { SessionContext } from '../../session/SessionContext';
import { Labels } from '../labels/Labels';

type Host = Pick<SessionContext, 'notices'>;

const reasonOf = (failure: unknown): FailureReason =>
  typeof failure === 'object' && failure !== null && 'reason' in failure ? (failure.reason as FailureReason) : 'Broken';

/** Tells what was not done, and what to do about it. A press may lead to where that can be done. */
export const tellFailure = ({ notices }: Host, notDone: string, failure: unknown, open?: Notice['open']) =>
  notices.tell(`${notDone} ${Labels.whatToDo[reasonOf(failure)]}`, open);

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
