import { useContext } from 'react';
import { TabView as HostTabs } from 'react-native-tab-view';
import { InteractiveContext } from '../framework/useSessionState';
import type { TabViewProps } from './tabs';
import { withActions } from './withActions';

interface Props extends TabViewProps {
  readonly onIndexChange: (index: number) => void;
}

const Host = ({ navigationState: { index, routes }, renderScene, children, ...props }: Props) => {
  const inFront = useContext(InteractiveContext);
  return (
    <HostTabs
      {...props}
      navigationState={{ index, routes: routes.map((key) => ({ key })) }}
      renderTabBar={() => children}
      renderScene={({ route: { key } }) => (
        <InteractiveContext value={inFront && key === routes[index]}>{renderScene(key)}</InteractiveContext>
      )}
    />
  );
};

export const TabView = withActions(Host, 'onIndexChange');
