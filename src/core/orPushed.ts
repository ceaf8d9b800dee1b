import { Effect } from '../effect';
import type { RequestFailure } from './RequestFailure';
import type { Source } from './SourceRef';

/** How long it may take until what was done is pushed. */
export const timeForPush = '3 seconds';

/** For what may be done again at will: its user can try so then, but is not told that it was not done. */
export const orStillOpen = (untilKnown: Effect.Effect<unknown, unknown>) =>
  Effect.andThen(untilKnown, Effect.fail('The service may only be slow'));

/**
 * A request whose answer was lost has succeeded all the same if the service tells of what it was to change. Before
 * `untilKnown` has ended, nobody can say that it has not; nor afterwards, if that fails. For what can only be told by a
 * difference, there is also the state from before the request.
 */
export const orPushed = <A, E extends Partial<RequestFailure>, S>(
  request: Effect.Effect<A, E>,
  source: Source<S>,
  untilKnown: Effect.Effect<unknown, unknown>,
  isDone: (now: S, before: S) => boolean,
): Effect.Effect<A | undefined, E | RequestFailure> => {
  const latest = Effect.flatMap(source.subscribe, ({ next }) => next);
  return Effect.flatMap(latest, (before) =>
    Effect.catch(request, (failure): Effect.Effect<undefined, E | RequestFailure> => {
      const { reason, isRepeat, message = '' } = failure;
      const isUnanswered = reason === 'Unanswered';
      if (!isUnanswered && !isRepeat) return Effect.fail(failure);
      const pushed = Effect.flatMap(source.subscribe, ({ next }) =>
        Effect.repeat(next, { until: (now) => isDone(now, before) }),
      );
      const known = isUnanswered ? Effect.mapError(untilKnown, () => failure) : Effect.sleep(timeForPush);
      const inTime = Effect.andThen(known, latest);
      return Effect.flatMap(Effect.raceFirst(pushed, inTime), (now) => {
        if (isDone(now, before)) return Effect.succeed(undefined);
        return Effect.fail(isUnanswered ? { reason: 'NotArrived', message } : failure);
      });
    }),
  );
};
