import { KeyboardAvoidingView, StyleSheet } from 'react-native';
import type { SignedInUser } from '../../core/HttpService';
import { lazyImport } from '../../core/lazyImport';
import { catchAndLogFailure, runInBackground, startUnscoped } from '../../core/work';
import { Effect, Exit, Redacted, Result, Scope } from '../../effect';
import type { Credentials } from '../../platform/Credentials';
import { listen } from '../../platform/NativeEvents';
import * as Network from '../../platform/Network';
import { isAndroid } from '../../platform/Platform';
import * as Windows from '../../platform/Windows';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';
import type { Action, RootSelf, Signal } from '../../ui/framework/component';
import { Root } from '../../ui/framework/kinds';
import { Colors } from '../../ui/style/Colors';
import { askPermissions } from './askPermissions';
import type { LoginScreenEvent } from './LoginForms';
import { isOffline, LoginScreen } from './LoginScreen';
import {
  type LaunchActions,
  type LaunchParameters,
  notificationEvents,
  parseLaunchParameters,
  parseNotificationEvent,
} from './launchParameters';
import { forgetCredentials, signIn, storedCredentials } from './signIn';

export interface LoginNavigatorScreen {
  readonly prop: LaunchParameters;
}
type LoginNavigatorRoute = { readonly __tpe: 'Login' } | ({ readonly __tpe: 'Main' } & SignedInUser);
interface LoginNavigatorScreenState extends LoginScreen {
  readonly route: LoginNavigatorRoute;
  /** What the main screen does on opening if the user has pressed a phone notification. Cleared on signing out. */
  readonly launchActions: LaunchActions;
  /** Ends with this screen, unlike the app: Android may close the screen and later open a new one. */
  readonly scope: Scope.Closeable;
}
type Host = RootSelf<LoginNavigatorScreen, never, LoginNavigatorScreenState, never>;

/** The code of the main screen is large, so browsers download it only after the login screen has appeared. */
const lazyMainScreen = lazyImport(async () => (await import('./MainScreen')).MainScreen);

const loginState = { route: { __tpe: 'Login' }, launchActions: parseLaunchParameters({}) } as const;
const emptyForm = { email: '', password: Redacted.make(''), refused: false };

/**
 * Signs in. If that fails, returns to the form the user started from: the login or the offline form. If the server has
 * rejected the password, always shows the login form, so that the user can type a new one.
 */
const trySignIn = ({ runtime, state, modifyState }: Host, credentials: Credentials) =>
  Effect.gen(function* () {
    const offline = isOffline(state.displayState);
    const { userName: email, password } = credentials;
    yield* modifyState((screen) => ({ ...screen, email, password, displayState: 'Success' }));
    const result = yield* Effect.result(Effect.andThen(lazyMainScreen.load, signIn(runtime, credentials)));
    if (Result.isSuccess(result)) {
      return yield* modifyState((screen) => ({ ...screen, route: { __tpe: 'Main', ...result.success } }));
    }
    const refused = result.failure === 'InvalidCredentials';
    if (!offline) yield* LocalStorageRuntime.setOfflineState(false);
    yield* modifyState((screen) => ({
      ...screen,
      refused,
      displayState: offline && !refused ? 'OfflineFailed' : 'Failed',
    }));
  });

/** If the app started without a connection, signs in as soon as there is one, unless the user has begun to type. */
const signInOnNewNetwork = (root: Host) =>
  Effect.gen(function* () {
    const stored = yield* storedCredentials;
    // Read only now, because the user may have typed, or another event may have started to sign in.
    const { displayState, refused, email, password } = root.state;
    if (displayState !== 'Failed' || refused || Network.isOffline()) return;
    if (stored?.userName === email && Redacted.value(stored.password) === Redacted.value(password))
      yield* trySignIn(root, stored);
  });

/**
 * Remembers each pressed phone notification, because the main screen may not be open yet. Ignores notifications that are
 * pressed after a log-out, because they were for the last user.
 */
const rememberNotifications = ({ modifyState }: Host) =>
  Effect.forEach(notificationEvents, (event) =>
    listen(event, (payload) => {
      const launchActions = parseNotificationEvent(event, payload);
      runInBackground(
        modifyState((screen) => (screen.displayState === 'Ready' ? screen : { ...screen, launchActions })),
        'Failed to remember a notification',
      );
    }),
  );

const onLoginScreenEvent =
  (root: Host) =>
  (event: LoginScreenEvent): Action => {
    const { modifyState } = root;
    switch (event.__tpe) {
      case 'DoLogin':
        return trySignIn(root, event.credentials);
      case 'UserNameChange':
        return modifyState((screen) => ({ ...screen, email: event.email }));
      case 'PasswordChange':
        return modifyState((screen) => ({ ...screen, password: event.password }));
      case 'ShowLoginForm':
        return Effect.ensuring(
          // Ends offline mode only if the credentials were deleted. Otherwise the next start would sign in with them.
          catchAndLogFailure(
            Effect.andThen(forgetCredentials, LocalStorageRuntime.setOfflineState(false)),
            'Failed to delete the stored credentials',
          ),
          modifyState((screen) => ({ ...screen, ...emptyForm, ...loginState, displayState: 'Ready' })),
        );
    }
  };

const lazyForgetHere = lazyImport(async () => (await import('./LogOut')).forgetUserInWindow);

/** Logs the user out of this window after they have logged out in another browser window. */
const logOutWithOtherWindow = ({ runtime, state, modifyState }: Host, userId: string) =>
  Effect.gen(function* () {
    const { user = userId } = yield* runtime.loggedUser.get;
    const isLoggedInHere = user === userId && (state.route.__tpe === 'Main' || isOffline(state.displayState));
    if (!isLoggedInHere) return;
    yield* modifyState((screen) => ({ ...screen, ...emptyForm, ...loginState, displayState: 'Ready' }));
    yield* runtime.httpService.signOut;
    yield* Effect.flatMap(lazyForgetHere.load, (forget) => forget(runtime));
  });

/** The root of the app: shows the login until a user has signed in, then the main screen. */
export const LoginNavigatorScreen = Root<LoginNavigatorScreen>()({
  displayName: 'LoginNavigatorScreen',
  initialState: ({ prop }): LoginNavigatorScreenState => ({
    ...emptyForm,
    displayState: 'Success',
    route: { __tpe: 'Login' },
    launchActions: parseLaunchParameters(prop),
    scope: Scope.makeUnsafe(),
  }),
  onMount: (root) =>
    Effect.gen(function* () {
      const stopListening = [
        ...(yield* rememberNotifications(root)),
        yield* Network.listen(
          () => void runInBackground(signInOnNewNetwork(root), 'Failed to sign in when the network returned'),
        ),
      ];
      for (const stop of stopListening) yield* Scope.addFinalizer(root.state.scope, stop);
      yield* Windows.onLogOutElsewhere(
        (userId) =>
          void runInBackground(logOutWithOtherWindow(root, userId), 'Failed to apply a log-out from another window'),
      );
      const offline = yield* LocalStorageRuntime.offlineState;
      const stored = offline ? undefined : yield* storedCredentials;
      if (stored) {
        yield* trySignIn(root, stored);
      } else {
        yield* root.modifyState((screen) => ({ ...screen, displayState: offline ? 'Offline' : 'Ready' }));
        yield* startUnscoped(lazyMainScreen.load, 'Failed to load the main screen');
      }
      yield* askPermissions;
    }),
  onUnmount: ({ state: { scope } }) => Scope.close(scope, Exit.void),
  render: (root) => {
    const { route, launchActions, scope: _, ...login } = root.state;
    const MainScreen = lazyMainScreen.getLoaded();
    const showLogin = (changes: Partial<LoginScreen>) =>
      root.modifyState((screen) => ({ ...screen, ...changes, ...loginState }));
    const leaveMain: Signal<'GoOffline' | 'LogInAgain'> = (where) =>
      where === 'GoOffline'
        ? Effect.andThen(LocalStorageRuntime.setOfflineState(true), showLogin({ displayState: 'Offline' }))
        : showLogin({ ...emptyForm, email: root.state.email, displayState: 'Ready' });
    return (
      // On Android, the system or `MainActivity` resizes the app when the keyboard opens.
      <KeyboardAvoidingView enabled={!isAndroid} behavior="padding" style={styles.screen}>
        {route.__tpe === 'Login' || !MainScreen ? (
          <LoginScreen {...login} signal={onLoginScreenEvent(root)} />
        ) : (
          <MainScreen {...launchActions} ccId={route.ccId} userId={route.userId} signal={leaveMain} />
        )}
      </KeyboardAvoidingView>
    );
  },
});

// Dark, so that the app does not flash while the main screen is rendered for the first time.
const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: Colors.grayUltraDark } });
