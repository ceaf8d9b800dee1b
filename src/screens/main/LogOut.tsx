import { StyleSheet, Text, View } from 'react-native';
import { catchAndLogFailure } from '../../core/work';
import { Effect } from '../../effect';
import * as Windows from '../../platform/Windows';
import { clearFiles } from '../../services/files/clearFiles';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { makeCalls } from '../../session/call/Calls';
import {
  findLastUserId,
  forgetSession,
  getLastSession,
  loadUnsentKinds,
} from '../../session/writing/saveUnsentContent';
import type { UnsentContentKind } from '../../session/writing/UnsentContent';
import { DiscardDialog } from '../../ui/components/form/DiscardDialog';
import { Root } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { QvLoader } from '../../ui/native/QvLoader';
import { useDelayedTrue } from '../../ui/native/useDelayedTrue';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { FontSize } from '../../ui/style/FontSize';
import { resetServices } from './signIn';

/** Ends the user's calls on this device, and forgets their drafts and data in this window. */
export const forgetUserInWindow = (runtime: MobileRuntime) =>
  Effect.gen(function* () {
    const session = getLastSession(runtime);
    if (session) yield* makeCalls(session).removeAll;
    yield* forgetSession(runtime);
    yield* resetServices(runtime);
  });

/** Logs the user out in all windows, and deletes their drafts and files from the device. */
export const forgetUser = (runtime: MobileRuntime) =>
  catchAndLogFailure(
    Effect.gen(function* () {
      const userId = yield* findLastUserId(runtime);
      yield* forgetUserInWindow(runtime);
      if (userId) {
        yield* Windows.broadcastLogOut(userId);
        yield* LocalStorageRuntime.deleteDrafts(userId);
      }
      yield* clearFiles;
    }),
    'Failed to delete drafts and files',
  );

interface LogOutState {
  /** The kinds of unsent content that logging out would delete. If set, a dialog asks the user to confirm. */
  readonly unsentKinds?: readonly UnsentContentKind[];
}

/** Covers the buttons while the user is being logged out. Shows a spinner if that takes long. */
const LoggingOut = () => {
  const isLong = useDelayedTrue(true, 300);
  return (
    <View style={[StyleSheet.absoluteFill, Container.centered, isLong && styles.working]}>
      {isLong && <QvLoader {...QvLoader.white} />}
    </View>
  );
};

/** Logs out a user who is in offline mode. Asks first if that would delete unsent content. */
export const LogOut = Root<object, 'LoggedOut' | 'Stayed'>()({
  displayName: 'LogOut',
  initialState: (): LogOutState => ({}),
  onMount: ({ runtime, modifyState, send }) => {
    const ask = (unsentKinds: readonly UnsentContentKind[]) => modifyState(() => ({ unsentKinds }));
    return Effect.matchEffect(loadUnsentKinds(runtime), {
      onFailure: () => ask([]), // asks anyway, because there may be unsent content that could not be read
      onSuccess: (found) => (found.length > 0 ? ask(found) : Effect.andThen(forgetUser(runtime), send('LoggedOut'))),
    });
  },
  render: ({ runtime, state: { unsentKinds }, send }) =>
    unsentKinds ? (
      <DiscardDialog
        visible
        texts={Labels.login.unsent}
        onKeep={() => send('Stayed')}
        onDiscard={() => Effect.andThen(forgetUser(runtime), send('LoggedOut'))}
      >
        <Text style={styles.found}>{unsentKinds.map((kind) => Labels.unsentContentKinds[kind]).join('\n')}</Text>
      </DiscardDialog>
    ) : (
      <LoggingOut />
    ),
});

const styles = StyleSheet.create({
  working: { backgroundColor: Colors.grayUltraDark },
  found: { color: Colors.grayBlack, fontSize: FontSize.size16, textAlign: 'center' },
});
