import { Clock, Effect, Result } from '../effect';
import { isRefusal, notArrived, type RequestFailure } from './RequestFailure';

/** In milliseconds. For so long, what got no answer may still arrive, or the service may be at work on it. */
export const timeToArrive = 60_000;
const pause = '5 seconds';

/** Looks again and again until it is there. Only the last look, once the time is over, shows that it is not. */
export const untilFound = <A>(look: Effect.Effect<A | undefined, RequestFailure>, timeLeft = timeToArrive) =>
  Effect.gen(function* () {
    const end = (yield* Clock.currentTimeMillis) + Math.min(timeLeft, timeToArrive); // clocks may be wrong
    for (;;) {
      const isOver = (yield* Clock.currentTimeMillis) >= end;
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
  Effect.catch(request, (failure) => {
    if (failure.reason !== 'Unanswered') return Effect.fail(failure);
    return Effect.flatMap(
      Effect.mapError(untilFound(look), () => failure),
      (found) => (found === undefined ? Effect.fail(notArrived(failure)) : Effect.succeed(found)),
    );
  });
