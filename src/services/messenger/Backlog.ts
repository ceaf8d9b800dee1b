import { makeLatestOnly } from '../../core/latestOnly';
import { type Failures, pause } from '../../core/pause';
import { isRefusal, type RequestFailure } from '../../core/RequestFailure';
import { startIn } from '../../core/work';
import { Effect, Exit, Option, type Scope } from '../../effect';

type Work = Effect.Effect<unknown, RequestFailure>;

/**
 * A queue of requests that run one after the other until the scope is closed. Failed ones are retried after the next
 * success, when a request is added, and after a pause unless the server refused them.
 */
export const makeBacklog = (scope: Scope.Scope) => {
  let waiting: readonly Work[] = [];
  let failed: readonly Work[] = [];
  let running = false;
  let failures: Failures | undefined;
  const latest = makeLatestOnly<'round'>();

  const takeUpFailed = () => {
    waiting = [...waiting, ...failed];
    failed = [];
  };
  const run = Effect.gen(function* () {
    let mayGo = false;
    let [next, ...rest] = waiting;
    while (next) {
      waiting = rest;
      const done = yield* Effect.exit(next);
      if (Exit.isSuccess(done)) {
        takeUpFailed();
        failures = undefined;
      } else {
        failed = [...failed, next];
        mayGo ||= !Option.exists(Exit.findErrorOption(done), isRefusal);
      }
      [next, ...rest] = waiting;
    }
    running = false;
    if (failed.length === 0 || !mayGo) return;
    const again = Effect.flatMap(pause(failures), (counted) => {
      failures = counted;
      return goOn;
    });
    yield* startIn(scope, latest('round', again), 'Failed to try again');
  });

  const goOn: Effect.Effect<void> = Effect.suspend(() => {
    takeUpFailed();
    if (running) return Effect.void;
    running = true;
    return startIn(scope, run, 'Failed to go on with a backlog');
  });

  return {
    /** Queues a request without waiting for its result. */
    add: (work: Work): Effect.Effect<void> =>
      Effect.suspend(() => {
        waiting = [...waiting, work];
        return goOn;
      }),
    /** Retries all failed requests now. */
    retry: goOn,
  };
};
