import { Effect, Result } from '../effect';
import { Logger } from './Logger';
import { type Failures, pause } from './pause';
import { type FailureReason, isRefusal, type RequestFailure } from './RequestFailure';

const silences: ReadonlySet<FailureReason> = new Set<FailureReason>(['Unanswered', 'NotArrived', 'SignedOut']);
/** For what is sent: its user is told at once that the service has failed. Else nothing was heard of it, or it was not asked. */
export const isAnswered = ({ reason }: RequestFailure) => !silences.has(reason);

/** Asks again and again while the service is silent or fails. Only a refusal is an answer too. Each failure is logged. */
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

/** For work whose result stands elsewhere. */
export const untilAnswered = (request: Effect.Effect<unknown, RequestFailure>, failed: string): Effect.Effect<void> =>
  Effect.ignore(insist(request, failed));

/**
 * Asks for all together. What is broken holds up nothing else: if one by itself is answered, so are the others in ever
 * smaller groups. If not even that one is, the service may have failed altogether, and all of them wait.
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
