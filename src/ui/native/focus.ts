import { AccessibilityInfo, type HostInstance } from 'react-native';

/** Leads screen readers into a view. The inner function leads back, which phones do by themselves. */
export const enter = (view: HostInstance): (() => void) => {
  AccessibilityInfo.sendAccessibilityEvent(view, 'focus');
  return () => {};
};

/** A phone always has something in its focus. */
export const findFocus = () => {};
