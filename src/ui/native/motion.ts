import { useInsertionEffect } from 'react';
import { AccessibilityInfo, LayoutAnimation } from 'react-native';

let isMotionReduced = false;
const setMotionReduced = (reduced: boolean) => {
  isMotionReduced = reduced;
};
AccessibilityInfo.isReduceMotionEnabled().then(setMotionReduced, () => {});
AccessibilityInfo.addEventListener('reduceMotionChanged', setMotionReduced);

/** Returns the duration of an animation in milliseconds, which is 0 if the system asks for reduced motion. */
export const getAnimationDuration = (duration: number) => (isMotionReduced ? 0 : duration);

/** On phones, animates the next change of the layout, so that elements do not jump when others appear or disappear. */
export const animateNextLayout = () => {
  if (!isMotionReduced) LayoutAnimation.configureNext(LayoutAnimation.create(250, 'easeInEaseOut', 'opacity'));
};

const animateMountAndUnmount = () => {
  animateNextLayout();
  return animateNextLayout;
};
/** Animates the surrounding layout when the component mounts or unmounts, and when the value of `change` changes. */
export const useAnimatedLayout = (change?: string) => {
  // Phones need to know about the animation before they compute the new layout. Other effects would run too late.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again for each `change`
  useInsertionEffect(animateMountAndUnmount, [change]);
};
