import { Cause, Effect, Fiber, type Scope } from '../effect';
import { Logger } from './Logger';

/** The log message for a failure, and details to log with it. */
type LogArguments = Parameters<typeof Logger.error>;

/** Runs work and logs its failure or crash instead of passing it on. An interruption is not logged. */
export const catchAndLogFailure = (
  work: Effect.Effect<unknown, unknown>,
  ...logArguments: LogArguments
): Effect.Effect<void> =>
  Effect.catchCause(Effect.asVoid(work), (cause) =>
    Effect.sync(() => {
      if (!Cause.hasInterruptsOnly(cause)) Logger.error(...logArguments, Cause.squash(cause));
    }),
  );

/** Starts work in the background. Callers that await the fiber get its result or failure. */
export const startFiber = <A, E>(work: Effect.Effect<A, E>): Fiber.Fiber<A, E> => Effect.runFork(work);

/** Starts background work from code that is not an effect, such as an event handler. Logs its failure. */
export const runInBackground = (work: Effect.Effect<unknown, unknown>, ...logArguments: LogArguments) =>
  Effect.runFork(catchAndLogFailure(work, ...logArguments));

/** Starts background work that is interrupted when the scope closes. Logs its failure. */
export const startInScope = (
  scope: Scope.Scope,
  work: Effect.Effect<unknown, unknown>,
  ...logArguments: LogArguments
) => Effect.asVoid(Effect.forkIn(catchAndLogFailure(work, ...logArguments), scope, { startImmediately: true }));

/** Starts background work that continues until it completes by itself. Logs its failure. */
export const startUnscoped = (work: Effect.Effect<unknown, unknown>, ...logArguments: LogArguments) =>
  Effect.asVoid(Effect.forkDetach(catchAndLogFailure(work, ...logArguments), { startImmediately: true }));

/** Runs work that continues if the caller is interrupted. With a scope, the work ends when the scope closes. */
export const shieldFromInterrupt = <A, E>(work: Effect.Effect<A, E>, scope?: Scope.Scope): Effect.Effect<A, E> => {
  const options = { startImmediately: true };
  return Effect.flatMap(scope ? Effect.forkIn(work, scope, options) : Effect.forkDetach(work, options), Fiber.join);
};
