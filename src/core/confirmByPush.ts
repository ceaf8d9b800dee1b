import { Effect } from '../effect';
import type { RequestFailure } from './RequestFailure';
import type { Source } from './SourceRef';

/** How long after a request its push message may arrive. */
export const maxPushDelay = '3 seconds';

/**
 * If the response to a request is lost, watches the state for a push message that shows its success. Fails after
 * `untilOutcomeKnown`: the user may then retry, although the request may still succeed later. `isDone` also gets the state
 * from before the request, for changes that only a comparison shows.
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
