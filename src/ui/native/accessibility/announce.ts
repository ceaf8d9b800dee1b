import { AccessibilityInfo, AppState } from 'react-native';

/** Makes screen readers announce `text` as soon as they have finished their current announcement. */
export const announce = (text: string) => {
  // Android would announce the text even while the user is in another app.
  if (AppState.currentState !== 'background') {
    AccessibilityInfo.announceForAccessibilityWithOptions(text, { queue: true });
  }
};
