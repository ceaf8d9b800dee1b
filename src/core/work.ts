import { Cause, Effect, Fiber, type Scope } from '../effect';
import { Logger } from './Logger';

/** What to log about work that failed: a text, and what it was about. */
type Failed = Parameters<typeof Logger.error>;

/** Work whose failure, crashes included, ends in the log. That it was given up is no failure. */
export const logFailure = (work: Effect.Effect<unknown, unknown>, ...failed: Failed): Effect.Effect<void> =>
  Effect.catchCause(Effect.asVoid(work), (cause) =>
    Effect.sync(() => {
      if (!Cause.hasInterruptsOnly(cause)) Logger.error(...failed, Cause.squash(cause));
    }),
  );

/** Starts work whose result others will wait for, and with it any failure. */
export const begin = <A, E>(work: Effect.Effect<A, E>): Fiber.Fiber<A, E> => Effect.runFork(work);

/** Starts work from plain code, for which nobody waits. */
export const run = (work: Effect.Effect<unknown, unknown>, ...failed: Failed) =>
  Effect.runFork(logFailure(work, ...failed));

/** Starts work for which nobody waits, and which ends with its scope at the latest. */
export const startIn = (scope: Scope.Scope, work: Effect.Effect<unknown, unknown>, ...failed: Failed) =>
  Effect.asVoid(Effect.forkIn(logFailure(work, ...failed), scope, { startImmediately: true }));

/** Starts work for which nobody waits, and which only ends by itself. */
export const startForGood = (work: Effect.Effect<unknown, unknown>, ...failed: Failed) =>
  Effect.asVoid(Effect.forkDetach(logFailure(work, ...failed), { startImmediately: true }));

/** Work that goes on when those who wait for its result give up; with a scope, until that ends. */
export const detached = <A, E>(work: Effect.Effect<A, E>, scope?: Scope.Scope): Effect.Effect<A, E> => {
  const options = { startImmediately: true };
  return Effect.flatMap(scope ? Effect.forkIn(work, scope, options) : Effect.forkDetach(work, options), Fiber.join);
};
