import { Effect } from '../effect';

/** Browser windows store their data under separate keys. A phone has only one window, which uses `key` itself. */
export const ownStorageKeys = (key: string): readonly [string, ...string[]] => [key];
export const otherStorageKeys = (_key: string): readonly string[] => [];
export const claimStorageKeys = (_key: string): Effect.Effect<void, Error> => Effect.void;
export const waitForClosedWindow = (
  _key: string,
): Effect.Effect<{ readonly storageKey: string; readonly release: Effect.Effect<void> }> => Effect.never;

export const broadcastLogOut = (_userId: string) => Effect.void;
export const onLogOutElsewhere = (_handler: (userId: string) => void) => Effect.void;
