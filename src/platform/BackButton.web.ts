import { Effect } from '../effect';

// A browser's own back button leaves the page, and no page can close itself.

export const listen = (_handler: () => boolean): Effect.Effect<Effect.Effect<void>> => Effect.succeed(Effect.void);
export const exitApp: Effect.Effect<void> = Effect.void;
