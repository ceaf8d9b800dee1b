import { TabView as HostTabs } from 'react-native-tab-view';
import type { Tabs } from './tabs';
import { withActions } from './withActions';

interface Props extends Tabs {
  readonly onIndexChange: (index: number) => void;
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
