import { Effect, Result } from '../effect';
import { Logger } from './Logger';
import { type Failures, pause } from './pause';
import { type FailureReason, isRefusal, type RequestFailure } from './RequestFailure';

const silences: ReadonlySet<FailureReason> = new Set<FailureReason>(['Unanswered', 'NotArrived', 'SignedOut']);
/**
 * Whether the service has responded, be it with an error. Used for what the user sends, to report server errors at once
 * instead of retrying.
 */
export const isAnswered = ({ reason }: RequestFailure) => !silences.has(reason);

/** Retries a request, with growing pauses, until it succeeds or `isAnswer` accepts its failure. Logs each failure. */
export const insist = <A>(
  request: Effect.Effect<A, RequestFailure>,
  failed: string,
  isAnswer = isRefusal,
  failures?: Failures,
): Effect.Effect<A, RequestFailure> =>
  Effect.catch(request, (failure) => {
    Logger.warn(failed, failure.message);
    if (isAnswer(failure)) return Effect.fail(failure);
    return Effect.flatMap(pause(failures), (counted) => insist(request, failed, isAnswer, counted));
  });

/** Like `insist`, for requests that store their result themselves. Also succeeds if the service refuses. */
export const untilAnswered = (request: Effect.Effect<unknown, RequestFailure>, failed: string): Effect.Effect<void> =>
  Effect.ignore(insist(request, failed));

/**
 * Requests all items together. If the service fails, requests the first one alone. If that succeeds, another item is
 * broken, and halving the rest isolates it. Otherwise the whole service may be down, and all are retried after a pause.
 */
export const untilEachAnswered = <K>(
  things: readonly K[],
  ask: (things: readonly K[]) => Effect.Effect<unknown, RequestFailure>,
  failed: string,
  failures?: Failures,
): Effect.Effect<void> => {
  if (things.length < 2) return Effect.forEach(things, (one) => untilAnswered(ask([one]), failed), { discard: true });
  const asked = (some: readonly K[]) => Effect.result(insist(ask(some), failed, isAnswered));
  return Effect.gen(function* () {
    if (Result.isSuccess(yield* asked(things))) return;
    const others = things.slice(1);
    const alone = yield* asked(things.slice(0, 1));
    if (Result.isFailure(alone)) {
      const left = isRefusal(alone.failure) ? others : [...others, ...things.slice(0, 1)];
      return yield* untilEachAnswered(left, ask, failed, yield* pause(failures));
    }
    const middle = Math.ceil(others.length / 2);
    const halves = [others.slice(0, middle), others.slice(middle)];
    yield* Effect.forEach(halves, (half) => untilEachAnswered(half, ask, failed), { concurrency: 2, discard: true });
  });
};
