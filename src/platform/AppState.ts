import { AppState } from 'react-native';
import { Effect } from '../effect';

export const current: Effect.Effect<'active' | 'background'> = Effect.sync(() =>
  AppState.currentState === 'background' ? 'background' : 'active',
);

/** Tells when the app comes to the front and when it leaves. The inner effect removes the listener. */
export const listen = (handler: (state: 'active' | 'background') => void): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    // iOS also reports "inactive", while something covers the app for a moment.
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active' || state === 'background') handler(state);
    });
    return Effect.sync(() => subscription.remove());
  });
