import { useContext, useState } from 'react';
import { View } from 'react-native';
import { TabView as HostTabs } from 'react-native-tab-view';
import { isAndroid } from '../../platform/Platform';
import { InteractiveContext } from '../framework/useSessionState';
import { Container } from '../style/Container';
import { findTabAfterSwipe, type TabViewProps } from './tabs';
import { makeSwipeTracker } from './touch/makeSwipeTracker';
import { withActions } from './withActions';

interface Props extends TabViewProps {
  readonly onIndexChange: (index: number) => void;
}

const Host = (all: Props) => {
  const { navigationState, renderScene, children, ...props } = all;
  const { index, routes } = navigationState;
  const inFront = useContext(InteractiveContext);
  const [swipe] = useState(makeSwipeTracker);
  return (
    // On iOS, the drawers receive the same touches as the native tabs. This view takes the swipes that change the tab,
    // which would otherwise open a drawer as well. On Android, taking a swipe would stop the tabs from moving.
    <View
      onStartShouldSetResponderCapture={swipe.begin}
      onMoveShouldSetResponder={(event) => !isAndroid && findTabAfterSwipe(all, swipe.distance(event)) !== undefined}
      onResponderTerminationRequest={() => false}
      style={Container.fill}
    >
      <HostTabs
        {...props}
        navigationState={{ index, routes: routes.map((key) => ({ key })) }}
        renderTabBar={() => children}
        renderScene={({ route: { key } }) => (
          <InteractiveContext value={inFront && key === routes[index]}>{renderScene(key)}</InteractiveContext>
        )}
      />
    </View>
  );
};

export const TabView = withActions(Host, 'onIndexChange');
