import { Effect } from '../effect';
import type { RequestFailure } from './RequestFailure';
import type { Source } from './SourceRef';

/** How long it may take until what was done is pushed. */
export const timeForPush = '3 seconds';

/**
 * A request whose answer was lost has succeeded all the same if the service tells of what it was to change. Once
 * `untilKnown` has ended, its user may try again, but nobody can say that it will not be done. For what can only be told by
 * a difference, there is also the state from before the request.
 */
export const orPushed = <A, E extends Partial<RequestFailure>, S>(
  request: Effect.Effect<A, E>,
  source: Source<S>,
  untilKnown: Effect.Effect<unknown>,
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
      const inTime = Effect.andThen(isUnanswered ? untilKnown : Effect.sleep(timeForPush), latest);
      return Effect.flatMap(Effect.raceFirst(pushed, inTime), (now) =>
        isDone(now, before) ? Effect.succeed(undefined) : Effect.fail(failure),
      );
    }),
  );
};
