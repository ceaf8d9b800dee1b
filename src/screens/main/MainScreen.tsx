import { createRef, type ReactNode, useContext } from 'react';
import { StatusBar, StyleSheet, useWindowDimensions } from 'react-native';
import { initialWindowMetrics, SafeAreaProvider, SafeAreaView } from 'react-native-safe-area-context';
import type { SignedIn } from '../../core/HttpService';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import { isAndroid } from '../../platform/Platform';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import { happens } from '../../session/repeatInFront';
import { openSession, type Session } from '../../session/Session';
import { LogInAgain } from '../../ui/components/ConnectionLine';
import { NoticeArea, noticeText } from '../../ui/components/NoticeArea';
import { orTell } from '../../ui/components/orTell';
import type { Action, Signal } from '../../ui/framework/component';
import { Root } from '../../ui/framework/kinds';
import { CurrentSession, useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { Drawer, type DrawerControls } from '../../ui/native/Drawer';
import { say } from '../../ui/native/say';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { CallStrip } from '../call/CallStrip';
import { begin, followPhone } from './followPhone';
import { LeftPanel, type LeftPanelEvent, leftPanelProps } from './LeftPanel';
import type { Launch } from './launchParameters';
import { type MovingParts, makeMainScreenNavigation } from './MainScreenNavigation';
import { RightPanel, type RightPanelEvent, rightPanelProps } from './RightPanel';
import { respondToRoomInvitation } from './respondToRoomInvitation';
import { Stack } from './Stack';
import { tellUnsentFiles } from './tellUnsentFiles';
import { tellUnsentTexts } from './tellUnsentTexts';

export interface MainScreen extends SignedIn, Launch {}

const onLeftPanelEvent =
  (session: Session, goOffline: Action): Signal<LeftPanelEvent> =>
  (event) => {
    const { userStates, navigator } = session.runtime;
    switch (event.__tpe) {
      case 'LeftPanelSelectionMade':
        return navigator.push(event.route);
      case 'AuxSelectorGoOffline':
        return goOffline;
      case 'AuxSelectorMove':
        return orTell(
          session,
          event.to.__tpe === 'AuxStateInfo'
            ? userStates.setAux(session.userId, event.to.aux.id, session.untilKnown)
            : userStates.setWorkspace(session.userId, event.to.workspace.id, session.untilKnown),
          Labels.notDone.state,
          'Failed to change the state',
        );
    }
  };

const onRightPanelEvent =
  (session: Session): Signal<RightPanelEvent> =>
  (event) => {
    switch (event.__tpe) {
      case 'TaskNotificationEndReached':
        return session.feed.loadMore;
      case 'MarkAllRead':
        return orTell(
          session,
          session.feed.markAllSeen,
          Labels.notDone.markRead,
          'Failed to mark notifications',
          Logger.warn,
        );
      case 'NotificationPressed':
        return session.feed.open(event.id);
      case 'RightPanelInvitationResult':
        return respondToRoomInvitation(session, event.result);
    }
  };

/** Keeps a drawer from filling the whole screen of a tablet. */
const widestDrawer = 400;

interface ShellProps {
  readonly parts: MovingParts;
  readonly goOffline: Action;
  readonly children: ReactNode;
}

const RightDrawer = () => (
  <RightPanel {...useSessionState(rightPanelProps)} signal={onRightPanelEvent(useContext(CurrentSession))} />
);
const LeftDrawer = ({ goOffline }: Pick<ShellProps, 'goOffline'>) => (
  <LeftPanel {...useSessionState(leftPanelProps)} signal={onLeftPanelEvent(useContext(CurrentSession), goOffline)} />
);

/** The drawers around the navigation stack. While disconnected, screen edges and navigation bar are yellow. */
const Shell = ({ parts, goOffline, children }: ShellProps) => {
  const connected = useSessionState(MainScreenStateSyntax.isConnected);
  const { notices, feed } = useContext(CurrentSession);
  const drawer = {
    type: isAndroid ? 'overlay' : 'displace',
    width: Math.min(widestDrawer, Math.trunc(useWindowDimensions().width - Dimensions.space32)),
    style: styles.panel,
  } as const;
  const backgroundColor = connected ? Colors.green : Colors.yellow;
  return (
    <SafeAreaView edges={['bottom', 'left', 'right']} style={[Container.fill, { backgroundColor }]}>
      <StatusBar barStyle={connected ? 'light-content' : 'dark-content'} />
      <CallStrip style={{ backgroundColor }} />
      <Drawer
        {...drawer}
        ref={parts.right}
        side="right"
        aria-label={Labels.iconButtons.notifications}
        onOpen={() => feed.drawerOpened}
        onClose={() => feed.drawerClosed}
        content={
          <NoticeArea notices={notices}>
            <RightDrawer />
          </NoticeArea>
        }
      >
        <Drawer
          {...drawer}
          ref={parts.left}
          side="left"
          aria-label={Labels.iconButtons.menu}
          content={
            <NoticeArea notices={notices}>
              <LeftDrawer goOffline={goOffline} />
            </NoticeArea>
          }
        >
          {children}
        </Drawer>
      </Drawer>
    </SafeAreaView>
  );
};

interface MainScreenOwnState extends MovingParts {
  readonly session?: Session;
}

/** Closes all screens, then signs the user out. Stops if the user chooses to keep editing an unsaved form. */
const leave = ({ runtime, state, signOut }: Session, left: Action) =>
  Effect.gen(function* () {
    const { push, stayed } = runtime.navigator;
    const { next } = yield* state.source.subscribe;
    const allLeft = Effect.repeat(next, { until: ({ navigationState }) => navigationState.length <= 1 });
    const kept = happens((hear) => Effect.sync(() => Effect.sync(stayed.listen(hear))));
    const leaving = Effect.andThen(push({ __tpe: 'Team' }), allLeft);
    const leaves = yield* Effect.raceFirst(Effect.as(leaving, true), Effect.as(kept, false));
    if (leaves) yield* Effect.andThen(signOut, left);
  });

/** The signed-in app. Ends its session first, then signals whether to show offline mode or the login form. */
export const MainScreen = Root<MainScreen, 'GoOffline' | 'LogInAgain'>()({
  displayName: 'MainScreen',
  initialState: (): MainScreenOwnState => ({
    stack: createRef(),
    left: createRef<DrawerControls>(),
    right: createRef<DrawerControls>(),
  }),
  onMount: ({ props, state, runtime, modifyState, subscribe }) =>
    Effect.gen(function* () {
      const session = yield* openSession(runtime, props);
      yield* subscribe(session.notices.told, (notice) => Effect.sync(() => say(noticeText(notice))));
      yield* runtime.navigator.register(makeMainScreenNavigation(session, state));
      yield* modifyState((own) => ({ ...own, session }));
    }),
  onUnmount: ({ state: { session } }) => session?.end ?? Effect.void,
  render: ({ props, state, send }) => {
    const { session, stack } = state;
    if (!session) return null;
    const goOffline = leave(
      session,
      Effect.suspend(() => send('GoOffline')),
    );
    // Does not ask about unsaved forms, because they open again after the login.
    const logInAgain = Effect.andThen(
      session.signOut,
      Effect.suspend(() => send('LogInAgain')),
    );
    return (
      <SafeAreaProvider initialMetrics={initialWindowMetrics}>
        <CurrentSession value={session}>
          <LogInAgain value={logInAgain}>
            <Shell parts={state} goOffline={goOffline}>
              <Stack
                stack={stack}
                onReady={() =>
                  // `begin` comes last, so the screen the app was launched for opens above the reopened forms.
                  Effect.all([
                    followPhone(session),
                    session.run(tellUnsentFiles(session), 'Failed to tell which files were not sent'),
                    session.run(tellUnsentTexts(session), 'Failed to tell which texts were not sent'),
                    session.run(
                      Effect.andThen(session.notKept, session.notices.tell(Labels.notDone.kept)),
                      'Failed to tell that nothing is kept',
                    ),
                    session.goOnWriting,
                    begin(session, props),
                  ])
                }
              />
            </Shell>
          </LogInAgain>
        </CurrentSession>
      </SafeAreaProvider>
    );
  },
});

const styles = StyleSheet.create({
  panel: { backgroundColor: isAndroid ? Colors.grayUltraDark : Colors.grayBlack },
});
