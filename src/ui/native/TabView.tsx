import type { ReactNode } from 'react';
import { View } from 'react-native';
import { TabView as HostTabs } from 'react-native-tab-view';
import { Container } from '../style/Container';
import { withActions } from './withActions';

/** Which of the tabs is shown, and the key of each. */
export interface NavigationState {
  readonly index: number;
  readonly routes: readonly string[];
}

/** A browser's mouse selects text in place of swiping. */
const withFingers =
  (globalThis as { matchMedia?: (query: string) => { readonly matches: boolean } }).matchMedia?.('(pointer: coarse)')
    .matches ?? true;

interface Props {
  readonly navigationState: NavigationState;
  readonly renderScene: (route: string) => ReactNode;
  readonly onIndexChange: (index: number) => void;
  readonly swipeEnabled?: boolean;
  /** Draws a tab only once it is shown. */
  readonly lazy?: boolean;
  /** The bar above the tabs. */
  readonly children: ReactNode;
}

const Host = ({ navigationState: { index, routes }, renderScene, swipeEnabled = true, children, ...props }: Props) => (
  <HostTabs
    {...props}
    // In a browser the movement lasts two seconds, and who writes meanwhile would see half of each tab.
    animationEnabled={false}
    swipeEnabled={swipeEnabled && withFingers}
    navigationState={{ index, routes: routes.map((key) => ({ key })) }}
    renderTabBar={() => children}
    renderScene={({ route: { key } }) => (
      // Else the keyboard would reach into the tabs beside, and the browser scroll to them.
      <View style={Container.fill} {...{ inert: key !== routes[index] }}>
        {renderScene(key)}
      </View>
    )}
  />
);

export const TabView = withActions(Host, 'onIndexChange');
