import { AccessibilityInfo, LayoutAnimation } from 'react-native';

let still = false;
const follow = (reduced: boolean) => {
  still = reduced;
};
AccessibilityInfo.isReduceMotionEnabled().then(follow, () => {});
AccessibilityInfo.addEventListener('reduceMotionChanged', follow);

/** How long a movement takes, in milliseconds: nothing moves where the system asks for less motion. */
export const lasting = (duration: number) => (still ? 0 : duration);

/** What appears or goes with the next change of the screen moves the rest gently. */
export const easeNextLayout = () => {
  if (!still) LayoutAnimation.configureNext(LayoutAnimation.create(250, 'easeInEaseOut', 'opacity'));
};
