import { pauseBeforeRetry, type RetryState } from '../../core/pause';
import { isRefusal, type RequestFailure } from '../../core/RequestFailure';
import { makeTakeLatest } from '../../core/takeLatest';
import { startInScope } from '../../core/work';
import { Effect, Exit, Option, type Scope } from '../../effect';

type Work = Effect.Effect<unknown, RequestFailure>;

/**
 * Runs requests one at a time until the scope closes. Failed requests are retried when another request succeeds or is
 * added. They are also retried after a pause, unless the server has refused all of them.
 */
export const makeRetryQueue = (scope: Scope.Scope) => {
  let waiting: readonly Work[] = [];
  let failed: readonly Work[] = [];
  let running = false;
  let failures: RetryState | undefined;
  const latest = makeTakeLatest<'round'>();

  const requeueFailed = () => {
    waiting = [...waiting, ...failed];
    failed = [];
  };
  const run = Effect.gen(function* () {
    let canRetry = false;
    let [next, ...rest] = waiting;
    while (next) {
      waiting = rest;
      const done = yield* Effect.exit(next);
      if (Exit.isSuccess(done)) {
        requeueFailed();
        failures = undefined;
      } else {
        failed = [...failed, next];
        canRetry ||= !Option.exists(Exit.findErrorOption(done), isRefusal);
      }
      [next, ...rest] = waiting;
    }
    running = false;
    if (failed.length === 0 || !canRetry) return;
    const again = Effect.flatMap(pauseBeforeRetry(failures), (counted) => {
      failures = counted;
      return startQueue;
    });
    yield* startInScope(scope, latest('round', again), 'Failed to retry requests');
  });

  const startQueue: Effect.Effect<void> = Effect.suspend(() => {
    requeueFailed();
    if (running) return Effect.void;
    running = true;
    return startInScope(scope, run, 'Failed to send queued requests');
  });

  return {
    /** Queues a request without waiting for its result. */
    add: (work: Work): Effect.Effect<void> =>
      Effect.suspend(() => {
        waiting = [...waiting, work];
        return startQueue;
      }),
    /** Retries all failed requests now. */
    retry: startQueue,
  };
};
