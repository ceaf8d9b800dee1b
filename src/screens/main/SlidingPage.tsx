import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Animated, Easing, useWindowDimensions, type ViewProps } from 'react-native';
import { isBrowser } from '../../platform/Platform';
import { getAnimationDuration } from '../../ui/native/motion';
import { Container } from '../../ui/style/Container';

interface Props extends ViewProps {
  /** Position in the row of pages, from left to right. */
  readonly page: number;
  readonly children: ReactNode;
}

/** Shows one page of a row. When `page` changes, the new page slides in from the left or the right. */
export const SlidingPage = ({ page, style, ...props }: Props) => {
  const { width } = useWindowDimensions();
  const [x] = useState(() => new Animated.Value(0));
  const previousPage = useRef(page);
  useLayoutEffect(() => {
    if (previousPage.current === page) return;
    x.setValue((page - previousPage.current) * width);
    previousPage.current = page;
    const easing = Easing.inOut(Easing.ease);
    Animated.timing(x, {
      toValue: 0,
      duration: getAnimationDuration(250),
      easing,
      useNativeDriver: !isBrowser,
    }).start();
  }, [page, width, x]);
  // Focusable, because the focused input may disappear with the old page. The focus then moves here.
  return (
    <Animated.View
      {...props}
      tabIndex={-1}
      style={[Container.noFocusOutline, style, { transform: [{ translateX: x }] }]}
    />
  );
};
