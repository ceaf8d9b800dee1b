import { Effect } from '../effect';
import type { RequestFailure } from './RequestFailure';
import type { Source } from './SourceRef';

const timeForPush = '3 seconds';

/** A request whose answer was lost has succeeded all the same if the service pushes what it was to change. */
export const orPushed = <A, E extends Partial<RequestFailure>, S>(
  request: Effect.Effect<A, E>,
  source: Source<S>,
  isDone: (state: S) => boolean,
): Effect.Effect<A | undefined, E> =>
  Effect.catch(request, (failure) => {
    const giveUp = Effect.fail(failure);
    if (failure.reason !== 'Unanswered') return giveUp;
    const pushed = Effect.flatMap(source.subscribe, ({ next }) => Effect.repeat(next, { until: isDone }));
    return Effect.raceFirst(Effect.as(pushed, undefined), Effect.andThen(Effect.sleep(timeForPush), giveUp));
  });
