import { pauseBeforeRetry, type RetryState } from '../../core/pause';
import { isRefusal, type RequestFailure } from '../../core/RequestFailure';
import { makeTakeLatest } from '../../core/takeLatest';
import { startInScope } from '../../core/work';
import { Effect, Exit, Option, type Scope, Semaphore } from '../../effect';

type Work = Effect.Effect<unknown, RequestFailure>;

/**
 * Runs requests one at a time until the scope closes. Failed requests are retried when another request succeeds or is
 * added. They are also retried after a pause, unless the server has refused all of them.
 */
export const makeRetryQueue = (scope: Scope.Scope) => {
  const lock = Semaphore.makeUnsafe(1);
  const latest = makeTakeLatest<'pause'>();
  let failed: readonly Work[] = [];
  let failures: RetryState | undefined;

  const start = (works: readonly Work[]) =>
    startInScope(scope, Effect.forEach(works, attempt), 'Failed to send queued requests');
  const retry: Effect.Effect<void> = Effect.suspend(() => {
    const works = failed;
    failed = [];
    return start(works); // all in one step, because a request that fails immediately interrupts `retryAfterPause`
  });
  const retryAfterPause = Effect.gen(function* () {
    failures = yield* pauseBeforeRetry(failures);
    yield* retry;
  });
  const attempt = (work: Work) =>
    lock.withPermit(
      Effect.gen(function* () {
        const done = yield* Effect.exit(work);
        if (Exit.isSuccess(done)) {
          failures = undefined;
          return yield* retry;
        }
        failed = [...failed, work];
        if (!Option.exists(Exit.findErrorOption(done), isRefusal))
          yield* startInScope(scope, latest('pause', retryAfterPause), 'Failed to retry requests');
      }),
    );

  return {
    /** Queues a request without waiting for its result. */
    add: (work: Work): Effect.Effect<void> => Effect.andThen(start([work]), retry),
    /** Retries all failed requests now. */
    retry,
  };
};
