import { AccessibilityInfo } from 'react-native';

/** Screen readers say it after what they are saying now. */
export const say = (text: string) => AccessibilityInfo.announceForAccessibilityWithOptions(text, { queue: true });
