import { createRef, type ReactNode, useContext } from 'react';
import { StatusBar, StyleSheet, useWindowDimensions } from 'react-native';
import { initialWindowMetrics, SafeAreaProvider, SafeAreaView } from 'react-native-safe-area-context';
import type { SignedInUser } from '../../core/HttpService';
import { Logger } from '../../core/Logger';
import { waitUntil } from '../../core/SourceRef';
import { Effect } from '../../effect';
import { untilNextEvent } from '../../platform/foreground';
import { isAndroid } from '../../platform/Platform';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import { openSession, type Session } from '../../session/Session';
import { getNoticeText, NoticeArea } from '../../ui/components/NoticeArea';
import { LogInAgainContext } from '../../ui/components/navBar/ConnectionStatus';
import { runOrNotify } from '../../ui/components/runOrNotify';
import type { Action, Signal } from '../../ui/framework/component';
import { Root } from '../../ui/framework/kinds';
import { CurrentSession, useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { announce } from '../../ui/native/accessibility/announce';
import { useLiveAnnouncement } from '../../ui/native/accessibility/useLiveAnnouncement';
import { Drawer, type DrawerControls } from '../../ui/native/overlay/Drawer';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { CallStrip } from '../call/CallStrip';
import { handlePhoneEvents, runLaunchActions } from './handlePhoneEvents';
import { LeftPanel, type LeftPanelEvent, leftPanelProps } from './LeftPanel';
import type { LaunchActions } from './launchParameters';
import { makeMainScreenNavigation, type NavigationParts } from './MainScreenNavigation';
import { notifyUnsentFiles } from './notifyUnsentFiles';
import { notifyUnsentTexts } from './notifyUnsentTexts';
import { RightPanel, type RightPanelEvent, rightPanelProps } from './RightPanel';
import { respondToRoomInvitation } from './respondToRoomInvitation';
import { Stack } from './Stack';

export interface MainScreen extends SignedInUser, LaunchActions {}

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
        return runOrNotify(
          session,
          event.to.__tpe === 'AuxStateInfo'
            ? userStates.setAux(session.userId, event.to.aux.id, session.untilOutcomeKnown)
            : userStates.setWorkspace(session.userId, event.to.workspace.id, session.untilOutcomeKnown),
          Labels.notDone.state,
          'Failed to change the user state',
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
        return runOrNotify(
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
const maxDrawerWidth = 400;

interface ShellProps {
  readonly parts: NavigationParts;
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
  const problem = useSessionState(({ connectionProblem }) => connectionProblem);
  useLiveAnnouncement(problem && Labels.connection[problem]);
  const { notices, feed } = useContext(CurrentSession);
  const drawer = {
    type: isAndroid ? 'overlay' : 'displace',
    width: Math.min(maxDrawerWidth, Math.trunc(useWindowDimensions().width - Dimensions.space32)),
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
        onOpen={() => feed.openFeed}
        onClose={() => feed.closeFeed}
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

interface MainScreenOwnState extends NavigationParts {
  readonly session?: Session;
}

/** Closes all screens, then signs the user out. Stops if the user chooses to keep editing an unsaved form. */
const closeScreensAndSignOut = ({ runtime, state, signOut }: Session, afterSignOut: Action) =>
  Effect.gen(function* () {
    const { push, leavingCancelled } = runtime.navigator;
    const untilAllClosed = waitUntil(state.source, ({ navigationState }) => navigationState.length <= 1);
    const untilStayed = untilNextEvent((hear) => Effect.sync(() => Effect.sync(leavingCancelled.listen(hear))));
    const closeScreens = Effect.andThen(push({ __tpe: 'Team' }), untilAllClosed);
    const isClosed = yield* Effect.raceFirst(Effect.as(closeScreens, true), Effect.as(untilStayed, false));
    if (isClosed) yield* Effect.andThen(signOut, afterSignOut);
  });

/** The signed-in app. After signing out, signals whether to show offline mode or the login form. */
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
      yield* subscribe(session.notices.announcements, (added) =>
        Effect.sync(() => {
          for (const notice of added) announce(getNoticeText(notice));
        }),
      );
      yield* runtime.navigator.register(makeMainScreenNavigation(session, state));
      yield* modifyState((own) => ({ ...own, session }));
    }),
  onUnmount: ({ state: { session } }) => session?.end ?? Effect.void,
  render: ({ props, state, send }) => {
    const { session, stack } = state;
    if (!session) return null;
    const goOffline = closeScreensAndSignOut(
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
          <LogInAgainContext value={logInAgain}>
            <Shell parts={state} goOffline={goOffline}>
              <Stack
                stack={stack}
                onReady={() =>
                  // The launch actions come last, so that the screen they open lies above the reopened forms.
                  Effect.all([
                    handlePhoneEvents(session),
                    session.run(notifyUnsentFiles(session), 'Failed to report unsent files'),
                    session.run(notifyUnsentTexts(session), 'Failed to report unsent texts'),
                    session.run(
                      Effect.andThen(session.untilSavingFails, session.notices.showNotice(Labels.notDone.saveDrafts)),
                      'Failed to report that drafts cannot be saved',
                    ),
                    session.resumeWriting,
                    runLaunchActions(session, props),
                  ])
                }
              />
            </Shell>
          </LogInAgainContext>
        </CurrentSession>
      </SafeAreaProvider>
    );
  },
});

const styles = StyleSheet.create({
  panel: { backgroundColor: isAndroid ? Colors.grayUltraDark : Colors.grayBlack },
});
