import { Effect } from '../effect';
import * as AppState from './AppState';

/** Registers a listener with `listen`, and completes when the listener is called for the first time. */
export const untilNextEvent = (listen: (hear: () => void) => Effect.Effect<Effect.Effect<void>>) =>
  Effect.callback<void>((resume) => {
    const stopListening: Effect.Effect<void> = Effect.runSync(listen(() => resume(stopListening)));
    return stopListening;
  });

const untilNextAppState = (wanted: 'active' | 'background') =>
  untilNextEvent((hear) =>
    AppState.listen((state) => {
      if (state === wanted) hear();
    }),
  );
const untilNextForeground = untilNextAppState('active');

const untilAppState = (wanted: 'active' | 'background') =>
  Effect.suspend(() =>
    Effect.flatMap(AppState.current, (state) => (state === wanted ? Effect.void : untilNextAppState(wanted))),
  );
export const untilForeground = untilAppState('active');
export const untilBackground = untilAppState('background');

/**
 * Repeats `work` forever, and restarts it when the app returns to the foreground: timers and sockets may have died in
 * the background.
 */
export const repeatWithForegroundRestart = <E>(work: Effect.Effect<unknown, E>): Effect.Effect<never, E> =>
  Effect.forever(Effect.raceFirst(work, untilNextForeground));
