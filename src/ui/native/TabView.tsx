import type { ReactNode } from 'react';
import { TabView as HostTabs } from 'react-native-tab-view';
import { withActions } from './withActions';

/** Which of the tabs is shown, and the key of each. */
export interface NavigationState {
  readonly index: number;
  readonly routes: readonly string[];
}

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

const Host = ({ navigationState: { index, routes }, renderScene, children, ...props }: Props) => (
  <HostTabs
    {...props}
    navigationState={{ index, routes: routes.map((key) => ({ key })) }}
    renderTabBar={() => children}
    renderScene={({ route }) => renderScene(route.key)}
  />
);

export const TabView = withActions(Host, 'onIndexChange');
