import { AppState } from 'react-native';
import { Effect } from '../effect';

const getState = () => (AppState.currentState === 'background' ? 'background' : 'active');

export const current: Effect.Effect<'active' | 'background'> = Effect.sync(getState);

/** Reports when the app enters the foreground or the background. Returns an effect that removes the listener. */
export const listen = (handler: (state: 'active' | 'background') => void): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    let last: string = getState();
    const subscription = AppState.addEventListener('change', (state) => {
      // While something briefly covers the app, iOS reports "inactive", and then "active" again.
      if (state === last || (state !== 'active' && state !== 'background')) return;
      last = state;
      handler(state);
    });
    return Effect.sync(() => subscription.remove());
  });
