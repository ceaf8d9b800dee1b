import { Effect, Result } from '../effect';
import { Logger } from './Logger';
import { pauseBeforeRetry, type RetryState } from './pause';
import { type FailureReason, isRefusal, type RequestFailure } from './RequestFailure';

const unansweredReasons: ReadonlySet<FailureReason> = new Set<FailureReason>(['Unanswered', 'NotArrived', 'SignedOut']);
/**
 * Whether the service has responded, be it with an error. Used for what the user sends, to report server errors at once
 * instead of retrying.
 */
export const hasServiceResponded = ({ reason }: RequestFailure) => !unansweredReasons.has(reason);

/** Retries a request, with growing pauses, until it succeeds or `isFinal` accepts its failure. Logs each failure. */
export const retryUntilAnswered = <A>(
  request: Effect.Effect<A, RequestFailure>,
  logMessage: string,
  isFinal = isRefusal,
  failures?: RetryState,
): Effect.Effect<A, RequestFailure> =>
  Effect.catch(request, (failure) => {
    Logger.warn(logMessage, failure.message);
    if (isFinal(failure)) return Effect.fail(failure);
    return Effect.flatMap(pauseBeforeRetry(failures), (counted) =>
      retryUntilAnswered(request, logMessage, isFinal, counted),
    );
  });

/** Like `retryUntilAnswered`, for requests that store their result themselves. Also succeeds if the service refuses. */
export const retryUntilSettled = (
  request: Effect.Effect<unknown, RequestFailure>,
  logMessage: string,
): Effect.Effect<void> => Effect.ignore(retryUntilAnswered(request, logMessage));

/**
 * Requests all items together. If the service fails, requests the first one alone. If that succeeds, another item is
 * broken, and halving the rest isolates it. Otherwise the whole service may be down, and all are retried after a pause.
 */
export const retryEachUntilSettled = <K>(
  items: readonly K[],
  requestItems: (things: readonly K[]) => Effect.Effect<unknown, RequestFailure>,
  logMessage: string,
  failures?: RetryState,
): Effect.Effect<void> => {
  if (items.length < 2)
    return Effect.forEach(items, (one) => retryUntilSettled(requestItems([one]), logMessage), { discard: true });
  const requestTogether = (some: readonly K[]) =>
    Effect.result(retryUntilAnswered(requestItems(some), logMessage, hasServiceResponded));
  return Effect.gen(function* () {
    if (Result.isSuccess(yield* requestTogether(items))) return;
    const others = items.slice(1);
    const firstResult = yield* requestTogether(items.slice(0, 1));
    if (Result.isFailure(firstResult)) {
      const left = isRefusal(firstResult.failure) ? others : [...others, ...items.slice(0, 1)];
      return yield* retryEachUntilSettled(left, requestItems, logMessage, yield* pauseBeforeRetry(failures));
    }
    const middle = Math.ceil(others.length / 2);
    const halves = [others.slice(0, middle), others.slice(middle)];
    yield* Effect.forEach(halves, (half) => retryEachUntilSettled(half, requestItems, logMessage), {
      concurrency: 2,
      discard: true,
    });
  });
};
