import { AccessibilityInfo, type HostInstance } from 'react-native';

/** Moves a screen reader's focus into a view. The returned function does nothing, because phones restore the focus. */
export const moveFocusInto = (view: HostInstance): (() => void) => {
  AccessibilityInfo.sendAccessibilityEvent(view, 'focus');
  return () => {};
};

/** Does nothing, because phones restore the focus themselves. */
export const restoreLostFocus = () => {};
