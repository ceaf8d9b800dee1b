import { Effect } from '../effect';
import * as AppState from '../platform/AppState';

/** Ends when something happens the next time. */
export const happens = (listen: (hear: () => void) => Effect.Effect<Effect.Effect<void>>) =>
  Effect.callback<void>((resume) => {
    const stopListening: Effect.Effect<void> = Effect.runSync(listen(() => resume(stopListening)));
    return stopListening;
  });

const becomes = (wanted: 'active' | 'background') =>
  happens((hear) =>
    AppState.listen((state) => {
      if (state === wanted) hear();
    }),
  );
const comesToFront = becomes('active');
export const leavesFront = becomes('background');

/** Waits until the app is in front. */
export const inFront = Effect.suspend(() =>
  Effect.flatMap(AppState.current, (state) => (state === 'active' ? Effect.void : comesToFront)),
);

/**
 * Does something again and again, and at once when the app comes to the front:
 * while it was in the background, its timers and sockets may have been dead.
 */
export const repeatInFront = <E>(work: Effect.Effect<unknown, E>): Effect.Effect<never, E> =>
  Effect.forever(Effect.raceFirst(work, comesToFront));
