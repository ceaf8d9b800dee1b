import { Effect, Result } from '../effect';
import { Logger } from './Logger';
import { pauseBeforeRetry, type RetryState } from './pause';
import { type FailureReason, isRefusal, type RequestFailure } from './RequestFailure';

const unansweredReasons: ReadonlySet<FailureReason> = new Set<FailureReason>(['Unanswered', 'NotArrived', 'SignedOut']);
/**
 * Whether the service has responded, even if only with an error. After such an error, the user's messages are not
 * resent automatically.
 */
export const hasServiceResponded = ({ reason }: RequestFailure) => !unansweredReasons.has(reason);

/** Retries a request with growing pauses until it succeeds or `isFinal` is true for the failure. Logs each failure. */
export const retryUntilFinal = <A>(
  request: Effect.Effect<A, RequestFailure>,
  logMessage: string,
  isFinal = isRefusal,
  failures?: RetryState,
): Effect.Effect<A, RequestFailure> =>
  Effect.catch(request, (failure) => {
    Logger.warn(logMessage, failure.message);
    if (isFinal(failure)) return Effect.fail(failure);
    return Effect.flatMap(pauseBeforeRetry(failures), (counted) =>
      retryUntilFinal(request, logMessage, isFinal, counted),
    );
  });

/** Like `retryUntilFinal`, but returns no result, and does not fail if the service refuses the request. */
export const retryUntilSettled = (
  request: Effect.Effect<unknown, RequestFailure>,
  logMessage: string,
): Effect.Effect<void> => Effect.ignore(retryUntilFinal(request, logMessage));

/**
 * Requests all items together. If that fails, requests the first item alone. If the first item succeeds, another item
 * is broken, and halving the rest isolates it. If the first item fails too, the service may be down, so all items are
 * retried after a pause, except the first if it was refused.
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
    Effect.result(retryUntilFinal(requestItems(some), logMessage, hasServiceResponded));
  return Effect.gen(function* () {
    if (Result.isSuccess(yield* requestTogether(items))) return;
    const others = items.slice(1);
    const firstResult = yield* requestTogether(items.slice(0, 1));
    if (Result.isFailure(firstResult)) {
      const remaining = isRefusal(firstResult.failure) ? others : [...others, ...items.slice(0, 1)];
      return yield* retryEachUntilSettled(remaining, requestItems, logMessage, yield* pauseBeforeRetry(failures));
    }
    const middle = Math.ceil(others.length / 2);
    const halves = [others.slice(0, middle), others.slice(middle)];
    yield* Effect.forEach(halves, (half) => retryEachUntilSettled(half, requestItems, logMessage), {
      concurrency: 2,
      discard: true,
    });
  });
};
