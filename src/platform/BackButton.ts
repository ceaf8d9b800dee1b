import { BackHandler } from 'react-native';
import { Effect } from '../effect';

/** The handler says whether it did something; else the app closes. The inner effect removes it. */
export const listen = (handler: () => boolean): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    const subscription = BackHandler.addEventListener('hardwareBackPress', handler);
    return Effect.sync(() => subscription.remove());
  });

/** Phones take the Escape key of a keyboard for their back button. */
export const listenToEscape = (_handler: () => void): Effect.Effect<Effect.Effect<void>> => Effect.succeed(Effect.void);

export const exitApp = Effect.sync(() => BackHandler.exitApp());
