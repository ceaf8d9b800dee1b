import { Clock, Effect, Result } from '../effect';
import { isRefusal, type RequestFailure } from './RequestFailure';

/** How long (ms) a request without a response may still reach the service or be in progress there. */
export const requestLifetimeMs = 60_000;
const pollInterval = '5 seconds';

/** Until when a request sent now may take effect, by the device's clock: the server's time is unknown at first. */
export const getRequestExpiry = Effect.map(Clock.currentTimeMillis, (now) => now + requestLifetimeMs);

/** Polls until `look` finds something. Returns undefined only if a poll that started after `end` finds nothing. */
export const pollUntilFound = <A>(look: Effect.Effect<A | undefined, RequestFailure>, end = Number.POSITIVE_INFINITY) =>
  Effect.gen(function* () {
    const latest = Math.min(end, yield* getRequestExpiry); // a stored `end` is too far ahead if the clock was set back
    for (;;) {
      const isOver = (yield* Clock.currentTimeMillis) >= latest;
      const found = yield* Effect.result(look);
      if (Result.isSuccess(found) && (isOver || found.success !== undefined)) return found.success;
      if (Result.isFailure(found) && (isOver || isRefusal(found.failure))) return yield* Effect.fail(found.failure);
      yield* Effect.sleep(pollInterval);
    }
  });

/** For requests that must not be repeated: if the response is lost, `look` checks whether the request succeeded. */
export const confirmByPolling = <A>(
  request: Effect.Effect<A, RequestFailure>,
  look: Effect.Effect<A | undefined, RequestFailure>,
): Effect.Effect<A, RequestFailure> =>
  Effect.catch(request, (failure) =>
    Effect.gen(function* () {
      if (failure.reason !== 'Unanswered') return yield* Effect.fail(failure);
      const found = yield* Effect.mapError(pollUntilFound(look), () => failure);
      return found ?? (yield* Effect.fail<RequestFailure>({ ...failure, reason: 'NotArrived' }));
    }),
  );
