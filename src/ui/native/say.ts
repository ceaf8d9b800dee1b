import { AccessibilityInfo, AppState } from 'react-native';

/** Screen readers say it after what they are saying now. */
export const say = (text: string) => {
  // Android would say it over other apps too.
  if (AppState.currentState !== 'background') {
    AccessibilityInfo.announceForAccessibilityWithOptions(text, { queue: true });
  }
};
