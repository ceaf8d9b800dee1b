import { AccessibilityInfo } from 'react-native';

let still = false;
const follow = (reduced: boolean) => {
  still = reduced;
};
AccessibilityInfo.isReduceMotionEnabled().then(follow, () => {});
AccessibilityInfo.addEventListener('reduceMotionChanged', follow);

/** How long a movement takes, in milliseconds: nothing moves where the system asks for less motion. */
export const lasting = (duration: number) => (still ? 0 : duration);
