import { useContext, useRef, useState } from 'react';
import { type GestureResponderEvent, PanResponder, StyleSheet, View } from 'react-native';
import { InteractiveContext } from '../framework/useSessionState';
import { Container } from '../style/Container';
import { findTabAfterSwipe, type TabViewProps } from './tabs';
import { makeSwipeTracker } from './touch/makeSwipeTracker';
import { useLatest } from './useLatest';
import { withActions } from './withActions';

interface Props extends TabViewProps {
  readonly onIndexChange: (index: number) => void;
}

/** Lays all tabs on top of each other and hides all but one. Each keeps its size, scroll position and typed text. */
const Host = (props: Props) => {
  const { navigationState, renderScene, lazy = false, children } = props;
  const { index, routes } = navigationState;
  const inFront = useContext(InteractiveContext);
  const renderedTabs = useRef(new Set<string>());
  renderedTabs.current.add(routes[index]!);

  const latest = useLatest(props);
  const [{ panHandlers }] = useState(() => {
    const swipe = makeSwipeTracker();
    const tabAfterSwipe = (event: GestureResponderEvent) => findTabAfterSwipe(latest.current, swipe.distance(event));
    return PanResponder.create({
      onStartShouldSetPanResponderCapture: swipe.begin,
      onMoveShouldSetPanResponder: (event) => tabAfterSwipe(event) !== undefined,
      onPanResponderTerminationRequest: () => false,
      onPanResponderRelease: (event) => {
        const to = tabAfterSwipe(event);
        if (to !== undefined) latest.current.onIndexChange(to);
      },
    });
  });
  return (
    <View style={Container.fill}>
      {children}
      <View style={Container.fill} {...panHandlers}>
        {routes
          .filter((route) => !lazy || renderedTabs.current.has(route))
          .map((route) => {
            const hidden = route !== routes[index];
            return (
              <View key={route} {...{ inert: hidden }} style={[StyleSheet.absoluteFill, hidden && invisible]}>
                <InteractiveContext value={inFront && !hidden}>{renderScene(route)}</InteractiveContext>
              </View>
            );
          })}
      </View>
    </View>
  );
};
export const TabView = withActions(Host, 'onIndexChange');

const invisible = { visibility: 'hidden' } as object;
