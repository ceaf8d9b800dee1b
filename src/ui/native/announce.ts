import { AccessibilityInfo, AppState } from 'react-native';

/** Lets screen readers announce a text, after what they are currently saying. */
export const announce = (text: string) => {
  // Android would announce it even if the user is in another app.
  if (AppState.currentState !== 'background') {
    AccessibilityInfo.announceForAccessibilityWithOptions(text, { queue: true });
  }
};
