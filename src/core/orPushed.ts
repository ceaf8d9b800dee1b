import { Effect } from '../effect';
import type { RequestFailure } from './RequestFailure';
import type { Source } from './SourceRef';

const timeForPush = '3 seconds';

/**
 * A request whose answer was lost has succeeded all the same if the service pushes what it was to change. For what can
 * only be told by a difference, there is also the state from before the request.
 */
export const orPushed = <A, E extends Partial<RequestFailure>, S>(
  request: Effect.Effect<A, E>,
  source: Source<S>,
  isDone: (now: S, before: S) => boolean,
): Effect.Effect<A | undefined, E> => {
  const latest = Effect.flatMap(source.subscribe, ({ next }) => next);
  return Effect.flatMap(latest, (before) =>
    Effect.catch(request, (failure) => {
      const giveUp = Effect.fail(failure);
      if (failure.reason !== 'Unanswered' && !failure.isRepeat) return giveUp;
      const pushed = Effect.flatMap(source.subscribe, ({ next }) =>
        Effect.repeat(next, { until: (now) => isDone(now, before) }),
      );
      return Effect.raceFirst(Effect.as(pushed, undefined), Effect.andThen(Effect.sleep(timeForPush), giveUp));
    }),
  );
};
