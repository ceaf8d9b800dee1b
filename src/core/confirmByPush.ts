import { Effect } from '../effect';
import type { RequestFailure } from './RequestFailure';
import type { Source } from './SourceRef';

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
): Effect.Effect<A | undefined, E> => {
  const latest = Effect.flatMap(source.subscribe, ({ next }) => next);
  return Effect.flatMap(latest, (before) =>
    Effect.catch(request, (failure) => {
      const isUnanswered = failure.reason === 'Unanswered';
      // If only a retry got an error response, the first attempt may have succeeded.
      if (!isUnanswered && !failure.isRepeat) return Effect.fail(failure);
      const pushed = Effect.flatMap(source.subscribe, ({ next }) =>
        Effect.repeat(next, { until: (now) => isDone(now, before) }),
      );
      const stateAtDeadline = Effect.andThen(isUnanswered ? untilOutcomeKnown : Effect.sleep(maxPushDelay), latest);
      return Effect.flatMap(Effect.raceFirst(pushed, stateAtDeadline), (now) =>
        isDone(now, before) ? Effect.succeed(undefined) : Effect.fail(failure),
      );
    }),
  );
};
