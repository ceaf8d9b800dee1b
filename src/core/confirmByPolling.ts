import { Clock, Effect, Result } from '../effect';
import { isRefusal, type RequestFailure } from './RequestFailure';

/** A request without a response may still take effect for this long (ms) after it was sent. */
export const requestLifetimeMs = 60_000;
const pollInterval = '5 seconds';

/**
 * Returns the time (Unix ms) after which a request sent now can no longer take effect. Uses the device's clock, since
 * the server's time may not be known yet.
 */
export const getRequestExpiry = Effect.map(Clock.currentTimeMillis, (now) => now + requestLifetimeMs);

/**
 * Polls until `findResult` finds something or `isFinal` is true for its failure, by default if the service refuses. The
 * deadline is `end` (Unix ms), but at most `requestLifetimeMs` from now. After the deadline, polls once more, and returns
 * undefined if nothing is found.
 */
export const pollUntilFound = <A>(
  findResult: Effect.Effect<A | undefined, RequestFailure>,
  end = Number.POSITIVE_INFINITY,
  isFinal = isRefusal,
) =>
  Effect.gen(function* () {
    const deadline = Math.min(end, yield* getRequestExpiry); // in case the clock was set back since `end` was stored
    for (;;) {
      const isOver = (yield* Clock.currentTimeMillis) >= deadline;
      const found = yield* Effect.result(findResult);
      if (Result.isSuccess(found) && (isOver || found.success !== undefined)) return found.success;
      if (Result.isFailure(found) && (isOver || isFinal(found.failure))) return yield* Effect.fail(found.failure);
      yield* Effect.sleep(pollInterval);
    }
  });

/** Sends a request. If the response is lost, polls `findResult` to check for success. */
export const confirmByPolling = <A>(
  request: Effect.Effect<A, RequestFailure>,
  findResult: Effect.Effect<A | undefined, RequestFailure>,
): Effect.Effect<A, RequestFailure> =>
  Effect.catch(request, (failure) =>
    Effect.gen(function* () {
      if (failure.reason !== 'Unanswered') return yield* Effect.fail(failure);
      const found = yield* Effect.mapError(pollUntilFound(findResult), () => failure);
      return found ?? (yield* Effect.fail<RequestFailure>({ ...failure, reason: 'NotArrived' }));
    }),
  );
