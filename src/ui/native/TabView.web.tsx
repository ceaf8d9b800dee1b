import { useContext, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Action } from '../framework/component';
import { InFront } from '../framework/useSessionState';
import { Container } from '../style/Container';
import type { Tabs } from './tabs';

interface Props extends Tabs {
  readonly onIndexChange: (index: number) => Action;
}

/** A mouse cannot swipe. The tabs lie on each other, and each keeps its size, its place and what was typed there. */
export const TabView = ({ navigationState: { index, routes }, renderScene, lazy = false, children }: Props) => {
  const inFront = useContext(InFront);
  const drawn = useRef(new Set<string>());
  drawn.current.add(routes[index]!);
  return (
    <View style={Container.fill}>
      {children}
      <View style={Container.fill}>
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

const away = { visibility: 'hidden' } as object;
