import { AccessibilityInfo } from 'react-native';

let isMotionReduced = false;
const setMotionReduced = (reduced: boolean) => {
  isMotionReduced = reduced;
};
AccessibilityInfo.isReduceMotionEnabled().then(setMotionReduced, () => {});
AccessibilityInfo.addEventListener('reduceMotionChanged', setMotionReduced);

/** Returns the duration of an animation in milliseconds, which is 0 if the system asks for reduced motion. */
export const getAnimationDuration = (duration: number) => (isMotionReduced ? 0 : duration);
