import { useInsertionEffect } from 'react';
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

const easeInAndOut = () => {
  easeNextLayout();
  return easeNextLayout;
};
/** For a component that moves what is around it: when it appears and goes, and when it changes in this. */
export const useEasedLayout = (change?: string) => {
  // Phones have to know before they lay out what has changed.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change counts
  useInsertionEffect(easeInAndOut, [change]);
};
