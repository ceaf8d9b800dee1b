import { BackHandler } from 'react-native';
import { Effect } from '../effect';

/** Handles the back button. The app closes if no handler returns true. Returns an effect that removes the handler. */
export const listen = (handler: () => boolean): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    const subscription = BackHandler.addEventListener('hardwareBackPress', handler);
    return Effect.sync(() => subscription.remove());
  });

/** Does nothing. If an Android phone has a keyboard, Escape acts as the back button, which `listen` handles. */
export const listenToEscape = (_handler: () => void): Effect.Effect<Effect.Effect<void>> => Effect.succeed(Effect.void);

export const exitApp = Effect.sync(() => BackHandler.exitApp());
