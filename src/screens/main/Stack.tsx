import { NavigationContainer, type ParamListBase, useIsFocused } from '@react-navigation/native';
import { createNativeStackNavigator, type NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useContext, useEffect, useId, useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { runInBackground } from '../../core/work';
import { Effect } from '../../effect';
import * as BackButton from '../../platform/BackButton';
import { isAndroid } from '../../platform/Platform';
import { haveSameContent, type NavigationState, type Route, type RouteName } from '../../services/navigation/Route';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import type { Session } from '../../session/Session';
import { NoticeArea } from '../../ui/components/NoticeArea';
import { type Action, RuntimeContext } from '../../ui/framework/component';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { ScreenTitle } from '../../ui/framework/useScreenTitle';
import { CurrentSession, useSessionState, VisibleContext } from '../../ui/framework/useSessionState';
import { announce } from '../../ui/native/accessibility/announce';
import { moveFocusInto } from '../../ui/native/accessibility/focus';
import { ignoreStrayClicks } from '../../ui/native/touch/ignoreStrayClicks';
import { withActions } from '../../ui/native/withActions';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { type NavigationParts, routesOf } from './MainScreenNavigation';
import { getScreenDefinition, screenNames } from './routeTable';
import { ScreenBoundary } from './ScreenBoundary';

interface PageProps {
  readonly route: { readonly params: Route };
  readonly navigation: NativeStackNavigationProp<ParamListBase>;
}
/** Creates the component that shows a screen below its navigation bar. */
const makePage =
  (name: RouteName) =>
  ({ route: { params: route }, navigation }: PageProps) => {
    // Always available here, because a screen opens only after its definition has been loaded.
    const { screen: Screen, header, noticeTop } = getScreenDefinition(name) as ScreenDefinition;
    const session = useContext(CurrentSession);
    const { navigator } = useContext(RuntimeContext);
    const page = useRef<ViewInstance>(null);
    const id = useId();
    const [title] = useState((): ScreenTitle => ({ id, text: '' }));
    const isFirst = route.__tpe === 'Team';
    useEffect(() => {
      if (!page.current) return;
      const restoreFocus = moveFocusInto(page.current);
      if (isFirst) return restoreFocus;
      const stop = Effect.runSync(
        BackButton.listen(() => {
          runInBackground(navigator.popOrExit, 'Failed to go back');
          return true;
        }),
      );
      return () => {
        Effect.runSync(stop);
        restoreFocus();
      };
    }, [isFirst, navigator]);
    // On phones, screen readers jump to the first button of a screen and skip its title, so the title is announced, also
    // when the user comes back to the screen. Browsers never emit `transitionEnd`, so nothing is announced there.
    useEffect(
      () =>
        navigation.addListener('transitionEnd', ({ data: { closing } }) => {
          if (!closing && title.text) announce(title.text);
        }),
      [navigation, title],
    );
    return (
      <View ref={page} role="group" aria-labelledby={id} tabIndex={-1} style={[styles.page, Container.noFocusOutline]}>
        <VisibleContext value={useIsFocused()}>
          <ScreenTitle value={title}>
            {header(route, session)}
            <View role="main" style={styles.content}>
              <NoticeArea notices={session.notices} top={noticeTop}>
                <ScreenBoundary name={route.__tpe}>
                  <Screen route={route} />
                </ScreenBoundary>
              </NoticeArea>
            </View>
          </ScreenTitle>
        </VisibleContext>
      </View>
    );
  };

const { Navigator, Screen } = createNativeStackNavigator<{ readonly [N in RouteName]: Route<N> }>();
const screens = screenNames.map((name) => (
  <Screen
    key={name}
    name={name}
    component={makePage(name)}
    initialParams={{ __tpe: name } as Route} // only for the first screen; the others open with params of their own
  />
));

/** Copies the routes into the session's state. Releases the data of closed screens, unless an open screen shows it. */
const onStackChange = (session: Session, routes: NavigationState) =>
  Effect.gen(function* () {
    const before = yield* session.state.modify((main) => [
      MainScreenStateSyntax.applyNavigation(main, routes),
      main.navigationState,
    ]);
    const shown = routes.at(-1);
    if (shown) yield* session.notices.removeForScreen(shown);
    const closedRoutes = before.filter((route) => !routes.some((openRoute) => haveSameContent(openRoute, route)));
    for (const route of closedRoutes) {
      yield* session.notices.removeForForm(route);
      const release = getScreenDefinition(route.__tpe)?.cleanUp?.(route, session);
      if (release) yield* session.run(release, 'Failed to clean up after a screen', route.__tpe);
    }
  });

const Host = withActions(NavigationContainer, 'onReady', 'onStateChange');

interface Props {
  readonly stack: NavigationParts['stack'];
  readonly onReady: () => Action;
}

/** The navigation stack with all open screens of the signed-in app. */
export const Stack = ({ stack, onReady }: Props) => {
  const session = useContext(CurrentSession);
  const connected = useSessionState(MainScreenStateSyntax.isConnected);
  useEffect(ignoreStrayClicks, []);
  return (
    <Host
      ref={stack}
      documentTitle={{ enabled: false }}
      onReady={onReady}
      onStateChange={(state) => onStackChange(session, routesOf(state))}
    >
      <Navigator
        initialRouteName="Team"
        screenOptions={{
          headerShown: false,
          // Since iOS 26, a swipe anywhere would go back, also where it should open the menu.
          fullScreenGestureEnabled: false,
          // On iPhones, the stack overrides `StatusBar`.
          statusBarStyle: isAndroid ? undefined : connected ? 'light' : 'dark',
        }}
      >
        {screens}
      </Navigator>
    </Host>
  );
};

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.grayUltraLight },
  content: {
    flex: 1,
    alignSelf: 'center',
    width: '100%',
    maxWidth: Dimensions.maxContentWidth,
    backgroundColor: Colors.white,
  },
});
