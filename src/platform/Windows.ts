import { Effect } from '../effect';

/** The storage keys of this window. A phone has only one window, so the given key is the only one. */
export const ownPlaces = (key: string): readonly [string, ...string[]] => [key];
export const otherPlaces = (_key: string): readonly string[] => [];
export const takeOver = (_key: string): Effect.Effect<void, Error> => Effect.void;
export const nextClosed = (
  _key: string,
): Effect.Effect<{ readonly place: string; readonly release: Effect.Effect<void> }> => Effect.never;

export const tellLogOut = (_userId: string) => Effect.void;
export const hearLogOut = (_handler: (userId: string) => void) => Effect.void;
