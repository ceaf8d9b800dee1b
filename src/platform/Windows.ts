import { Effect } from '../effect';

/** The storage keys of this window. A phone has only one window, so the given key is the only one. */
export const ownStorageKeys = (key: string): readonly [string, ...string[]] => [key];
export const otherStorageKeys = (_key: string): readonly string[] => [];
export const takeOverClosedWindows = (_key: string): Effect.Effect<void, Error> => Effect.void;
export const waitForClosedWindow = (
  _key: string,
): Effect.Effect<{ readonly place: string; readonly release: Effect.Effect<void> }> => Effect.never;

export const broadcastLogOut = (_userId: string) => Effect.void;
export const onLogOutElsewhere = (_handler: (userId: string) => void) => Effect.void;
