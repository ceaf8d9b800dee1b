import { AppState } from 'react-native';
import { Effect } from '../effect';

export const current: Effect.Effect<'active' | 'background'> = Effect.sync(() =>
  AppState.currentState === 'background' ? 'background' : 'active',
);

/** Reports when the app enters the foreground or the background. Returns an effect that removes the listener. */
export const listen = (handler: (state: 'active' | 'background') => void): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    // iOS also reports "inactive" while something briefly covers the app.
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active' || state === 'background') handler(state);
    });
    return Effect.sync(() => subscription.remove());
  });
