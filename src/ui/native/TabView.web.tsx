import { useContext, useRef, useState } from 'react';
import { type GestureResponderEvent, PanResponder, StyleSheet, View } from 'react-native';
import { InFront } from '../framework/useSessionState';
import { Container } from '../style/Container';
import { makeSwipe } from './makeSwipe';
import type { Tabs } from './tabs';
import { useLatest } from './useLatest';
import { withActions } from './withActions';

interface Props extends Tabs {
  readonly onIndexChange: (index: number) => void;
}

/** Lays all tabs on top of each other and hides all but one. Each keeps its size, scroll position and typed text. */
const Host = (props: Props) => {
  const { navigationState, renderScene, lazy = false, children } = props;
  const { index, routes } = navigationState;
  const inFront = useContext(InFront);
  const drawn = useRef(new Set<string>());
  drawn.current.add(routes[index]!);

  const latest = useLatest(props);
  const [{ panHandlers }] = useState(() => {
    const swipe = makeSwipe();
    /** The index of the tab that a swipe selects. Undefined beyond the last tab, where a drawer can take the swipe. */
    const turned = (event: GestureResponderEvent) => {
      const { navigationState: now, swipeEnabled = true } = latest.current;
      const to = now.index - Math.sign(swipe.distance(event));
      return swipeEnabled && to !== now.index && now.routes[to] ? to : undefined;
    };
    return PanResponder.create({
      onStartShouldSetPanResponderCapture: swipe.begin,
      onMoveShouldSetPanResponder: (event) => turned(event) !== undefined,
      onPanResponderTerminationRequest: () => false,
      onPanResponderRelease: (event) => {
        const to = turned(event);
        if (to !== undefined) latest.current.onIndexChange(to);
      },
    });
  });
  return (
    <View style={Container.fill}>
      {children}
      <View style={Container.fill} {...panHandlers}>
        {routes
          .filter((route) => !lazy || drawn.current.has(route))
          .map((route) => {
            const hidden = route !== routes[index];
            return (
              <View key={route} {...{ inert: hidden }} style={[StyleSheet.absoluteFill, hidden && away]}>
                <InFront value={inFront && !hidden}>{renderScene(route)}</InFront>
              </View>
            );
          })}
      </View>
    </View>
  );
};
export const TabView = withActions(Host, 'onIndexChange');

const away = { visibility: 'hidden' } as object;
