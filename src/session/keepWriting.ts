import { JsonFailure } from '../core/JsonFailure';
import { Logger } from '../core/Logger';
import { later } from '../core/later';
import { parseJson } from '../core/parseJson';
import { follow, type Source } from '../core/SourceRef';
import { Cause, Effect, Scope } from '../effect';
import type { UserId } from '../messages/shared/Ids';
import { LocalStorageRuntime } from '../services/LocalStorageRuntime';
import type { MobileRuntime } from '../services/MobileRuntime';
import type { NavigationState } from '../services/navigation/Route';
import type { MainScreenState } from './MainScreenState';
import { leavesFront } from './repeatInFront';
import type { SessionContext } from './SessionContext';

const pause = '1 second';

const format = later(() => import('./Writing'));

/** The last session that has ended, with what its user had written there. */
const ended = new WeakMap<MobileRuntime, SessionContext>();

/** What a user has written and not sent waits for them while they are offline. */
export const awaitReturn = (context: SessionContext, scope: Scope.Scope) =>
  Effect.andThen(
    LocalStorageRuntime.setLastUser(context.userId),
    Scope.addFinalizer(
      scope,
      Effect.sync(() => ended.set(context.runtime, context)),
    ),
  );

/** Keeps it on the phone too, which may end the app. */
export const keepWriting = (context: SessionContext, scope: Scope.Scope) =>
  Effect.gen(function* () {
    const { state, userId, runtime, run } = context;
    let stored: string | undefined;
    const store = Effect.gen(function* () {
      const { Writing, writingIn } = yield* format.load;
      const json = Writing.write(writingIn(context));
      if (json instanceof JsonFailure) return yield* Effect.fail(json);
      const text = JSON.stringify(json);
      if (text === stored) return;
      yield* LocalStorageRuntime.setWriting(userId, text);
      stored = text;
    });
    const storeOrLog = Effect.catch(store, (failure) =>
      Effect.sync(() => Logger.warn('What was written is not kept on the phone', failure)),
    );
    const keepCurrent = (source: Source<unknown>) =>
      follow(source, () => Effect.andThen(Effect.sleep(pause), storeOrLog));
    const works = [
      ...[state, runtime.messenger, runtime.addressBook].map(({ source }) => keepCurrent(source)),
      Effect.forever(Effect.andThen(leavesFront, storeOrLog)), // it may not come back
    ];
    for (const work of works) yield* run(work, 'Failed to keep what was written');
    yield* Scope.addFinalizer(scope, storeOrLog);
  });

/** What the phone has kept for a user, if it can be read. */
const keptFor = (userId: UserId) =>
  Effect.gen(function* () {
    const text = yield* LocalStorageRuntime.writing(userId);
    if (text === undefined) return undefined;
    const { Writing } = yield* format.load;
    const json = parseJson(text);
    const writing = json instanceof JsonFailure ? json : Writing.read(json);
    if (!(writing instanceof JsonFailure)) return writing;
    Logger.warn('What was written before cannot be read', writing);
    return undefined;
  });

/** What the user who is offline has written and not sent, by its kinds. */
export const unsent = (runtime: MobileRuntime) =>
  Effect.gen(function* () {
    const { writingIn, kindsIn } = yield* format.load;
    const before = ended.get(runtime);
    if (before) return kindsIn(writingIn(before));
    const userId = yield* LocalStorageRuntime.lastUser; // the app has ended since
    const kept = userId && (yield* keptFor(userId));
    return kept ? kindsIn(kept) : [];
  });

/** For the user who is offline and logs out: nothing of it stays. */
export const forgetWriting = (runtime: MobileRuntime) =>
  Effect.gen(function* () {
    const userId = ended.get(runtime)?.userId ?? (yield* LocalStorageRuntime.lastUser);
    ended.delete(runtime);
    if (userId) yield* LocalStorageRuntime.forgetWriting(userId);
  });

interface Begun {
  readonly state: MainScreenState;
  /** The screens on which the user was writing, if that could be found out. They are still to be opened. */
  readonly interrupted?: NavigationState;
}

/** A new session begins with what its user had written before. */
export const beginWith = (initial: MainScreenState, runtime: MobileRuntime, userId: UserId): Effect.Effect<Begun> => {
  const begun = Effect.gen(function* () {
    const before = ended.get(runtime);
    ended.delete(runtime);
    const nothing: Begun = { state: initial, interrupted: [] };
    if (before?.userId === userId) {
      const { writingIn, resume } = yield* format.load;
      return resume(initial, writingIn(before), userId);
    }
    const writing = yield* keptFor(userId);
    if (!writing) return nothing;
    const { giveBack, resume } = yield* format.load;
    yield* giveBack(runtime, writing, userId);
    return resume(initial, writing, userId);
  });
  return Effect.catchCause(begun, (cause) => {
    Logger.warn('What was written before cannot be looked up', Cause.squash(cause));
    return Effect.succeed({ state: initial });
  });
};
