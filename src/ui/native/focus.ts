import { AccessibilityInfo, type HostInstance } from 'react-native';

/** Moves the focus of screen readers into a view. The returned function does nothing: phones move it back. */
export const moveFocusInto = (view: HostInstance): (() => void) => {
  AccessibilityInfo.sendAccessibilityEvent(view, 'focus');
  return () => {};
};

/** Does nothing, because phones never lose the focus. */
export const restoreLostFocus = () => {};
