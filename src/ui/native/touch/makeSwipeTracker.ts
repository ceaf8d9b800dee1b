import type { GestureResponderEvent } from 'react-native';

/** Measures swipes. `PanResponder` measures them too, but in browsers includes parts of the previous gesture. */
export const makeSwipeTracker = () => {
  let start = { x: 0, y: 0 };
  return {
    /** Handles `onStartShouldSetPanResponderCapture`. Returns false, so that other views can still handle the touch. */
    begin: ({ nativeEvent }: GestureResponderEvent) => {
      start = { x: nativeEvent.pageX, y: nativeEvent.pageY };
      return false;
    },
    getStartX: () => start.x,
    /**
     * The horizontal distance of a swipe, negative to the left. 0 for other movements, and for a mouse, which selects
     * text instead.
     */
    distance: ({ nativeEvent }: GestureResponderEvent) => {
      const [dx, dy] = [nativeEvent.pageX - start.x, nativeEvent.pageY - start.y];
      const isMouse = (nativeEvent as { readonly type?: string }).type === 'mousemove';
      return !isMouse && Math.abs(dx) > 10 && Math.abs(dx) > 2 * Math.abs(dy) ? dx : 0;
    },
  };
};
