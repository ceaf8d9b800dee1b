import { StyleSheet, Text } from 'react-native';
import { logFailure } from '../../core/work';
import { Effect } from '../../effect';
import * as Windows from '../../platform/Windows';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { forgetSession, lastUser, unsent } from '../../session/keepWriting';
import type { WrittenKind } from '../../session/Writing';
import { Question } from '../../ui/components/Question';
import { Root } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { Colors } from '../../ui/style/Colors';
import { FontSize } from '../../ui/style/FontSize';
import { emptyServices } from './signIn';

/** Nothing that the user has written stays in this window. */
export const forgetHere = (runtime: MobileRuntime) => Effect.andThen(forgetSession(runtime), emptyServices(runtime));

/** Nothing of it stays on the phone, or in another window of the browser. */
export const forgetUser = (runtime: MobileRuntime) =>
  logFailure(
    Effect.gen(function* () {
      const userId = yield* lastUser(runtime);
      yield* forgetHere(runtime);
      if (!userId) return;
      yield* Windows.tellLogOut(userId);
      yield* LocalStorageRuntime.forgetWriting(userId);
    }),
    'Failed to delete what was written',
  );

interface LogOutState {
  /** What would be deleted, once it is known that there is something. */
  readonly found?: readonly WrittenKind[];
}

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
  render: ({ runtime, state: { found }, send }) => (
    <Question
      visible={found !== undefined}
      texts={Labels.login.unsent}
      onKeep={() => send('Stayed')}
      onDiscard={() => Effect.andThen(forgetUser(runtime), send('LoggedOut'))}
    >
      <Text style={styles.found}>{found?.map((kind) => Labels.written[kind]).join('\n')}</Text>
    </Question>
  ),
});

const styles = StyleSheet.create({
  found: { color: Colors.grayBlack, fontSize: FontSize.size16, textAlign: 'center' },
});
