import type { GestureResponderEvent } from 'react-native';

/** Follows a finger. In a browser, the gesture's own numbers still hold something of the one before. */
export const makeSwipe = () => {
  let start = { x: 0, y: 0 };
  return {
    /** For `onStartShouldSetPanResponderCapture`: it takes nothing from others. */
    begin: ({ nativeEvent }: GestureResponderEvent) => {
      start = { x: nativeEvent.pageX, y: nativeEvent.pageY };
      return false;
    },
    from: () => start.x,
    /** How far to the right the finger has moved, if that is a swipe. A browser's mouse selects text instead. */
    distance: ({ nativeEvent }: GestureResponderEvent) => {
      const [dx, dy] = [nativeEvent.pageX - start.x, nativeEvent.pageY - start.y];
      const isMouse = (nativeEvent as { readonly type?: string }).type === 'mousemove';
      return !isMouse && Math.abs(dx) > 10 && Math.abs(dx) > 2 * Math.abs(dy) ? dx : 0;
    },
  };
};
