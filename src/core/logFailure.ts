import { Cause, Effect } from '../effect';
import { Logger } from './Logger';

/** Work whose failure, crashes included, ends in the log. That it was given up is no failure. */
export const logFailure = (work: Effect.Effect<unknown, unknown>, ...message: Parameters<typeof Logger.error>) =>
  Effect.catchCause(work, (cause) =>
    Effect.sync(() => {
      if (!Cause.hasInterruptsOnly(cause)) Logger.error(...message, Cause.squash(cause));
    }),
  );
