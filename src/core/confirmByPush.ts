import { Effect } from '../effect';
import type { RequestFailure } from './RequestFailure';
import { type Source, waitUntil } from './SourceRef';

/** How long after a request its push message may arrive. */
export const maxPushDelay = '3 seconds';

/**
 * Sends a request. If the response is lost, waits until push messages have changed the state and `isDone` returns true.
 * `before` is the state before the request. Fails if `untilOutcomeKnown` completes first, so that the user can retry,
 * although the request may still succeed later.
 */
export const confirmByPush = <A, E extends Partial<RequestFailure>, S>(
  request: Effect.Effect<A, E>,
  source: Source<S>,
  untilOutcomeKnown: Effect.Effect<unknown>,
  isDone: (now: S, before: S) => boolean,
): Effect.Effect<A | undefined, E> =>
  Effect.gen(function* () {
    const before = yield* waitUntil(source, () => true);
    return yield* Effect.catch(request, (failure) => {
      const isUnanswered = failure.reason === 'Unanswered';
      // If only a retry got an error response, the first attempt may have succeeded.
      if (!isUnanswered && !failure.isRepeat) return Effect.fail(failure);
      const untilDone = waitUntil(source, (now) => isDone(now, before));
      const deadline = isUnanswered ? untilOutcomeKnown : Effect.sleep(maxPushDelay);
      return Effect.raceFirst(Effect.as(untilDone, undefined), Effect.andThen(deadline, Effect.fail(failure)));
    });
  });
