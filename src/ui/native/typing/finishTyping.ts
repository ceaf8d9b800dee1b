import { Keyboard } from 'react-native';
import { Effect } from '../../../effect';
import { isAndroid, isBrowser } from '../../../platform/Platform';

/**
 * A press outside the input makes iOS apply a pending autocorrection, but the corrected text arrives only after the
 * press. Without this pause, the app would send the uncorrected text.
 */
export const untilAutocorrected = isAndroid || isBrowser ? Effect.void : Effect.sleep('50 millis');

/** Closes the keyboard, and waits until the form has the corrected text. Call it before sending the form. */
export const finishTyping = Effect.andThen(
  Effect.sync(() => Keyboard.dismiss()),
  untilAutocorrected,
);
