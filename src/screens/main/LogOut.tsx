import { StyleSheet, Text, View } from 'react-native';
import { logFailure } from '../../core/work';
import { Effect } from '../../effect';
import { withoutPhone } from '../../platform/ActivityManagerModule';
import * as Windows from '../../platform/Windows';
import { clearFiles } from '../../services/files/clearFiles';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';
import type { MobileRuntime } from '../../services/MobileRuntime';
import * as CallingStateSyntax from '../../session/call/CallingStateSyntax';
import { makeCalls } from '../../session/call/Calls';
import { forgetSession, lastSession, lastUser, unsent } from '../../session/writing/keepWriting';
import type { WrittenKind } from '../../session/writing/Writing';
import { Question } from '../../ui/components/Question';
import { Root } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { QvLoader } from '../../ui/native/QvLoader';
import { useLasting } from '../../ui/native/useLasting';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { FontSize } from '../../ui/style/FontSize';
import { emptyServices, storedCredentials } from './signIn';

/** Nobody waits longer to be logged out. */
const timeToEnd = '3 seconds';

/** The user's calls went on while they were offline. The service ends them only for whom it knows. */
const endCalls = (runtime: MobileRuntime) =>
  Effect.gen(function* () {
    const { httpService } = runtime;
    const session = lastSession(runtime);
    if (!session || CallingStateSyntax.shownCalls(session.state.now().calling).length === 0) return;
    const credentials = withoutPhone && (yield* storedCredentials);
    if (credentials) yield* httpService.login(credentials.userName, credentials.password);
    yield* Effect.ensuring(makeCalls(session).endAll, httpService.signOut);
  });

/** Nothing that the user has written stays in this window, and none of their calls. */
export const forgetHere = (runtime: MobileRuntime) =>
  Effect.ignore(Effect.timeout(endCalls(runtime), timeToEnd)).pipe(
    Effect.andThen(forgetSession(runtime)),
    Effect.andThen(emptyServices(runtime)),
  );

/** Nothing of it stays on the phone, or in another window of the browser. */
export const forgetUser = (runtime: MobileRuntime) =>
  logFailure(
    Effect.gen(function* () {
      const userId = yield* lastUser(runtime);
      yield* forgetHere(runtime);
      if (userId) {
        yield* Windows.tellLogOut(userId);
        yield* LocalStorageRuntime.forgetWriting(userId);
      }
      yield* clearFiles;
    }),
    'Failed to delete what was written',
  );

interface LogOutState {
  /** What would be deleted, once it is known that there is something. */
  readonly found?: readonly WrittenKind[];
}

/** Covers the buttons until it is done. The user sees that if it takes long. */
const Working = () => {
  const isLong = useLasting(true, 300);
  return (
    <View style={[StyleSheet.absoluteFill, Container.centered, isLong && styles.working]}>
      {isLong && <QvLoader {...QvLoader.white} />}
    </View>
  );
};

/** Logs out who is offline. If that deletes something written and not sent, they are asked first. */
export const LogOut = Root<object, 'LoggedOut' | 'Stayed'>()({
  displayName: 'LogOut',
  initialState: (): LogOutState => ({}),
  onMount: ({ runtime, modifyState, send }) => {
    const ask = (found: readonly WrittenKind[]) => modifyState(() => ({ found }));
    return Effect.matchEffect(unsent(runtime), {
      onFailure: () => ask([]), // there may be something
      onSuccess: (found) => (found.length > 0 ? ask(found) : Effect.andThen(forgetUser(runtime), send('LoggedOut'))),
    });
  },
  render: ({ runtime, state: { found }, send }) =>
    found ? (
      <Question
        visible
        texts={Labels.login.unsent}
        onKeep={() => send('Stayed')}
        onDiscard={() => Effect.andThen(forgetUser(runtime), send('LoggedOut'))}
      >
        <Text style={styles.found}>{found.map((kind) => Labels.written[kind]).join('\n')}</Text>
      </Question>
    ) : (
      <Working />
    ),
});

const styles = StyleSheet.create({
  working: { backgroundColor: Colors.grayUltraDark },
  found: { color: Colors.grayBlack, fontSize: FontSize.size16, textAlign: 'center' },
});
