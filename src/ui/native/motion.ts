import { useInsertionEffect } from 'react';
import { AccessibilityInfo, LayoutAnimation } from 'react-native';

let still = false;
const follow = (reduced: boolean) => {
  still = reduced;
};
AccessibilityInfo.isReduceMotionEnabled().then(follow, () => {});
AccessibilityInfo.addEventListener('reduceMotionChanged', follow);

/** Returns the duration of an animation in milliseconds, which is 0 if the system asks for reduced motion. */
export const lasting = (duration: number) => (still ? 0 : duration);

/** Animates the next change of the layout, so that elements do not jump when others appear or disappear. */
export const easeNextLayout = () => {
  if (!still) LayoutAnimation.configureNext(LayoutAnimation.create(250, 'easeInEaseOut', 'opacity'));
};

const easeInAndOut = () => {
  easeNextLayout();
  return easeNextLayout;
};
/** Animates the surrounding layout when the component mounts or unmounts, and when `change` differs. */
export const useEasedLayout = (change?: string) => {
  // An insertion effect, because phones have to know before they lay out the change.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again for each `change`
  useInsertionEffect(easeInAndOut, [change]);
};
