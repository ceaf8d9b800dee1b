import { Clock, Effect, Result } from '../effect';
import { isRefusal, type RequestFailure } from './RequestFailure';

/** In milliseconds. For so long, what got no answer may still arrive, or the service may be at work on it. */
export const timeToArrive = 60_000;
const pause = '5 seconds';

/** Until when something that is sent now may arrive, by this phone's clock: the service's is not known at first. */
export const mayArriveUntil = Effect.map(Clock.currentTimeMillis, (now) => now + timeToArrive);

/** Looks again and again until it is there. Only a look that begins after `end` shows that it is not. */
export const untilFound = <A>(look: Effect.Effect<A | undefined, RequestFailure>, end = Number.POSITIVE_INFINITY) =>
  Effect.gen(function* () {
    const latest = Math.min(end, yield* mayArriveUntil); // the clock may have been set back since
    for (;;) {
      const isOver = (yield* Clock.currentTimeMillis) >= latest;
      const found = yield* Effect.result(look);
      if (Result.isSuccess(found) && (isOver || found.success !== undefined)) return found.success;
      if (Result.isFailure(found) && (isOver || isRefusal(found.failure))) return yield* Effect.fail(found.failure);
      yield* Effect.sleep(pause);
    }
  });

/** For what must not happen twice: if its answer is lost, it is looked for. */
export const orFound = <A>(
  request: Effect.Effect<A, RequestFailure>,
  look: Effect.Effect<A | undefined, RequestFailure>,
): Effect.Effect<A, RequestFailure> =>
  Effect.catch(request, (failure) =>
    Effect.gen(function* () {
      if (failure.reason !== 'Unanswered') return yield* Effect.fail(failure);
      const found = yield* Effect.mapError(untilFound(look), () => failure);
      return found ?? (yield* Effect.fail<RequestFailure>({ ...failure, reason: 'NotArrived' }));
    }),
  );
