import { Image, ScrollView, StatusBar, StyleSheet, Text } from 'react-native';
import { isEmail } from '../../core/isEmail';
import { Logger } from '../../core/Logger';
import { lazyImport } from '../../core/lazyImport';
import { hasServiceResponded } from '../../core/retryUntilSettled';
import { catchAndLogFailure, runInBackground } from '../../core/work';
import { Effect, type Redacted } from '../../effect';
import { isBrowser } from '../../platform/Platform';
import * as SharedPreferences from '../../platform/SharedPreferences';
import type { Action, RootSelf } from '../../ui/framework/component';
import { Root } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { AnimatableView } from '../../ui/native/AnimatableView';
import { AnnouncedText } from '../../ui/native/accessibility/AnnouncedText';
import { LogoImage } from '../../ui/native/LogoImage';
import { useBackButton } from '../../ui/native/overlay/useBackButton';
import { QvLoader } from '../../ui/native/QvLoader';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { TouchableWithoutFeedback } from '../../ui/native/TouchableWithoutFeedback';
import { View } from '../../ui/native/View';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { LoginForm, type LoginScreenEvent, OfflineForm, ResetForm, validCredentials } from './LoginForms';
import { SlidingPage } from './SlidingPage';
import { storedCredentials } from './signIn';

type LoginScreenDisplayState = 'Ready' | 'Failed' | 'Success' | 'Offline' | 'OfflineFailed';
export const isOffline = (state: LoginScreenDisplayState) => state === 'Offline' || state === 'OfflineFailed';
const isFailed = (state: LoginScreenDisplayState) => state === 'Failed' || state === 'OfflineFailed';

export interface LoginScreen {
  /** `Success` is also set while the app is still signing in. */
  readonly displayState: LoginScreenDisplayState;
  /** Whether the server rejected the e-mail or the password. Any other failure is shown as a connection problem. */
  readonly refused: boolean;
  readonly email: string;
  readonly password: Redacted.Redacted;
}

/** Progress of a password reset. `Open`: the form is shown. `Unanswered`: the request got no response. */
type PasswordReset = 'None' | 'Open' | 'Unanswered' | 'Requested';

interface LoginScreenState {
  readonly reset: PasswordReset;
  /** Progress of logging out. `Unanswered`: the browser could not download the code for it. */
  readonly logOut: 'None' | 'Unanswered' | 'Begun';
  readonly staging: boolean;
  readonly logoTapCount: number;
  /** Height of the part of the screen that the keyboard does not cover. */
  readonly height: number;
}
type Login = RootSelf<LoginScreen, LoginScreenEvent, LoginScreenState, never>;

const setReset = ({ modifyState }: Login, reset: PasswordReset) => modifyState((state) => ({ ...state, reset }));

const submitLogin = (login: Login) => {
  const credentials = validCredentials(login.props);
  if (!credentials) return Effect.void;
  return Effect.andThen(setReset(login, 'None'), login.send({ __tpe: 'DoLogin', credentials }));
};

/** Reports success after any response, so that nobody can find out whether an address has an account. */
const requestPasswordReset = (login: Login) => {
  const email = login.props.email.trim();
  if (!isEmail(email)) return Effect.void;
  return Effect.matchEffect(login.runtime.routing.user.resetPassword(email), {
    onFailure: (failure) => {
      Logger.info('Failed to request password reset', failure.message);
      return setReset(login, hasServiceResponded(failure) ? 'Requested' : 'Unanswered');
    },
    onSuccess: () => setReset(login, 'Requested'),
  });
};

/**
 * Signs the user in again with the stored credentials. If there are none, or if another user has signed in from another
 * window and replaced them, uses the credentials in memory.
 */
const goOnline = ({ props, send }: Login) =>
  Effect.flatMap(storedCredentials, (stored) => {
    const own = validCredentials(props);
    const credentials = own && own.userName !== stored?.userName ? own : stored;
    return send(credentials ? { __tpe: 'DoLogin', credentials } : { __tpe: 'ShowLoginForm' });
  });

const lazyLogOut = lazyImport(async () => (await import('./LogOut')).LogOut);
const setLogOut = ({ modifyState }: Login, logOut: LoginScreenState['logOut']) =>
  modifyState((state) => ({ ...state, logOut }));
const startLogOut = (login: Login) =>
  Effect.matchEffect(lazyLogOut.load, {
    onFailure: () => setLogOut(login, 'Unanswered'),
    onSuccess: () => setLogOut(login, 'Begun'),
  });

/** Every tenth tap on the logo switches between production and test servers. Takes effect when the app restarts. */
const tapLogo = ({ modifyStateWith }: Login) =>
  modifyStateWith<Action>((state) => {
    const logoTapCount = state.logoTapCount + 1;
    if (logoTapCount < 10) return [{ ...state, logoTapCount }, Effect.void];
    const staging = !state.staging;
    return [
      { ...state, logoTapCount: 0, staging },
      catchAndLogFailure(SharedPreferences.setBoolean('staging', staging), 'Failed to switch servers'),
    ];
  }).pipe(Effect.flatten);

/** The message about the last sign-in, password reset or log-out, if it concerns the form that is shown. */
const resultMessage = ({ displayState, refused }: LoginScreen, { reset, logOut }: LoginScreenState) => {
  const { wrongCredentials, badConnection, checkConnection, resetRequested } = Labels.login;
  if (reset === 'Requested') return { text: resetRequested, failed: false };
  if (reset === 'Unanswered' || (logOut === 'Unanswered' && isOffline(displayState))) {
    return { text: checkConnection, failed: true };
  }
  if (reset === 'Open' || !isFailed(displayState)) return undefined;
  return { text: refused ? wrongCredentials : `${badConnection}\n${checkConnection}`, failed: true };
};

interface Link {
  readonly title: string;
  readonly onPress: () => Action;
}
const Link = ({ title, onPress }: Link) => (
  <TouchableOpacity onPress={onPress} style={styles.link}>
    <Text style={styles.linkText}>{title}</Text>
  </TouchableOpacity>
);

/** A link that leads back. The phone's back button does the same. */
const BackLink = (link: Link) => {
  useBackButton(true, () => runInBackground(link.onPress(), 'Failed to go back'));
  return <Link {...link} />;
};

/** The minimum screen heights for a login form with a full-size logo, and for one with a small logo. */
const minHeightForLogo = 520;
const minHeightForSmallLogo = 340;

/** The screen for signing in, requesting a new password, and returning from offline mode. */
export const LoginScreen = Root<LoginScreen, LoginScreenEvent>()({
  displayName: 'LoginScreen',
  initialState: (): LoginScreenState => ({
    reset: 'None',
    logOut: 'None',
    staging: false,
    logoTapCount: 0,
    height: minHeightForLogo,
  }),
  onMount: ({ modifyState }) =>
    Effect.flatMap(
      Effect.orElseSucceed(SharedPreferences.getBoolean('staging'), () => false),
      (staging) => modifyState((state) => ({ ...state, staging })),
    ),
  render: (login) => {
    const { props, state, send, modifyState } = login;
    const { displayState, email } = props;
    const { reset, logOut, staging, height } = state;
    const LogOut = logOut === 'Begun' && lazyLogOut.getLoaded();
    const message = resultMessage(props, state);
    const [isHigh, isLow] = [height >= minHeightForLogo, height < minHeightForSmallLogo];
    const logo = (
      <Image
        source={staging ? LogoImage.stagingLogo : LogoImage.logo}
        style={isHigh && !message ? styles.logo : styles.smallLogo}
      />
    );

    const content =
      displayState === 'Success' ? (
        <View style={[Container.fill, Container.centered]}>
          <AnimatableView animation="pulse" style={styles.pulse}>
            {logo}
          </AnimatableView>
          <QvLoader {...QvLoader.white} />
        </View>
      ) : (
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
          <View style={[styles.header, isHigh ? styles.highHeader : !isLow && styles.smallHeader]}>
            {(isHigh || !(isLow || message)) && (
              <>
                <TouchableWithoutFeedback focusable={false} onPress={() => tapLogo(login)}>
                  <View role="img" aria-label={Labels.login.productName}>
                    {logo}
                  </View>
                </TouchableWithoutFeedback>
                <Text role="heading" style={[styles.title, message?.failed && styles.failed]}>
                  {Labels.login.productName}
                </Text>
              </>
            )}
            {message && (
              <AnnouncedText style={[styles.outcome, message.failed && styles.problem]}>{message.text}</AnnouncedText>
            )}
          </View>
          {isOffline(displayState) ? (
            <SlidingPage role="form" style={styles.panel} page={0}>
              <OfflineForm goOnline={() => goOnline(login)} logOut={() => startLogOut(login)} />
              {LogOut && (
                <LogOut
                  signal={(end) => (end === 'LoggedOut' ? send({ __tpe: 'ShowLoginForm' }) : setLogOut(login, 'None'))}
                />
              )}
            </SlidingPage>
          ) : reset === 'Open' || reset === 'Unanswered' ? (
            <SlidingPage role="form" style={styles.panel} page={2}>
              <ResetForm email={email} send={send} onSubmit={() => requestPasswordReset(login)} />
              <BackLink title={Labels.login.backToLogin} onPress={() => setReset(login, 'None')} />
            </SlidingPage>
          ) : (
            <SlidingPage role="form" style={styles.panel} page={1}>
              <LoginForm
                email={email}
                password={props.password}
                // After rejected credentials, the user probably has to correct the password. After other failures,
                // browser users can press Enter to retry. On phones, the focused input would open the keyboard.
                focusPassword={props.refused || (isBrowser && isFailed(displayState))}
                send={send}
                onSubmit={() => submitLogin(login)}
              />
              <Link title={Labels.login.forgotPassword} onPress={() => setReset(login, 'Open')} />
            </SlidingPage>
          )}
        </ScrollView>
      );
    return (
      <View
        style={styles.screen}
        onLayout={({ nativeEvent: { layout } }) => modifyState((screen) => ({ ...screen, height: layout.height }))}
      >
        <StatusBar barStyle="light-content" />
        {content}
      </View>
    );
  },
});

const width = { width: '80%', maxWidth: 400 } as const;
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: Colors.grayUltraDark },
  content: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', paddingVertical: Dimensions.space16 },
  header: { alignSelf: 'stretch', alignItems: 'center', justifyContent: 'flex-end' },
  // As high as the logo and the title together, so that the form below does not move when a message appears.
  highHeader: { height: 174 },
  smallHeader: { height: 110 },
  logo: { width: 128, height: 128 },
  smallLogo: { width: 64, height: 64 },
  pulse: { marginBottom: Dimensions.space48 },
  title: {
    marginTop: Dimensions.space8,
    color: Colors.white,
    fontSize: FontSize.size32,
    fontWeight: 'bold',
    textAlign: 'center',
  },
  failed: { color: Colors.red },
  outcome: {
    ...width,
    marginTop: Dimensions.space8,
    padding: Dimensions.space8,
    borderRadius: Dimensions.space4,
    backgroundColor: Colors.grayDark,
    color: Colors.white,
    fontSize: FontSize.size16,
    fontWeight: '600',
    textAlign: 'center',
  },
  problem: { backgroundColor: Colors.red },
  panel: { ...width, gap: Dimensions.space16, marginTop: Dimensions.space16 },
  link: { minHeight: Dimensions.minTouchSize, justifyContent: 'center' },
  linkText: { color: Colors.blue, fontSize: FontSize.size16 },
});
