import { useContext } from 'react';
import { TabView as HostTabs } from 'react-native-tab-view';
import { InFront } from '../framework/useSessionState';
import type { Tabs } from './tabs';
import { withActions } from './withActions';

interface Props extends Tabs {
  readonly onIndexChange: (index: number) => void;
}

const Host = ({ navigationState: { index, routes }, renderScene, children, ...props }: Props) => {
  const inFront = useContext(InFront);
  return (
    <HostTabs
      {...props}
      navigationState={{ index, routes: routes.map((key) => ({ key })) }}
      renderTabBar={() => children}
      renderScene={({ route: { key } }) => (
        <InFront value={inFront && key === routes[index]}>{renderScene(key)}</InFront>
      )}
    />
  );
};

export const TabView = withActions(Host, 'onIndexChange');
