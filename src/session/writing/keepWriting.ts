import { JsonFailure } from '../../core/JsonFailure';
import { Logger } from '../../core/Logger';
import { later } from '../../core/later';
import { parseJson } from '../../core/parseJson';
import { follow, type Source } from '../../core/SourceRef';
import { logFailure } from '../../core/work';
import { Cause, Deferred, Effect, Scope } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import * as Files from '../../platform/Files';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';
import type { MobileRuntime } from '../../services/MobileRuntime';
import type { NavigationState } from '../../services/navigation/Route';
import { makeCalls } from '../call/Calls';
import type { MainScreenState } from '../MainScreenState';
import type { PushWorkers } from '../push/PushRow';
import { leavesFront } from '../repeatInFront';
import type { SessionContext } from '../SessionContext';

/** How long changes are collected before they are saved. */
const pause = '1 second';

const format = later(() => import('./Writing'));

/** The latest session. It stays here after its end, because its state still holds the user's unsent content. */
const latest = new WeakMap<MobileRuntime, SessionContext>();

/** Remembers the session, so that its user finds the unsent content again after being offline. */
export const awaitReturn = (context: SessionContext) =>
  Effect.andThen(
    LocalStorageRuntime.setLastUser(context.userId),
    Effect.sync(() => latest.set(context.runtime, context)),
  );

/**
 * Saves the user's unsent content on the device until the scope closes, since the system may end the app at any time.
 * Completes `notKept` if something cannot be saved.
 */
export const keepWriting = (context: SessionContext, scope: Scope.Scope, notKept: Deferred.Deferred<void>) =>
  Effect.gen(function* () {
    const { state, userId, runtime, run } = context;
    let stored: string | undefined;
    /** URIs of the local copies of outgoing files. A copy is deleted once the saved content no longer refers to it. */
    const copies = new Set<string>();
    const noteCopies = follow(runtime.outgoingFiles.source, (files) =>
      Effect.sync(() => {
        for (const { uri } of files) copies.add(uri);
      }),
    );
    const store = Effect.gen(function* () {
      if (latest.get(runtime) !== context) return; // the user has logged out, or another session has begun
      const { Writing, writingIn, kindsIn } = yield* format.load;
      const copied = [...copies];
      const writing = writingIn(context);
      const json = Writing.write(writing);
      if (json instanceof JsonFailure) return yield* Effect.fail(json);
      const text = JSON.stringify(json);
      if (text !== stored) {
        yield* Effect.tapError(LocalStorageRuntime.setWriting(userId, text), () =>
          kindsIn(writing).length > 0 ? Deferred.succeed(notKept, undefined) : Effect.void,
        );
        stored = text;
      }
      // Delete copies only after saving: if the app ended in between, it would later try to send a deleted file.
      for (const uri of copied) {
        if (!text.includes(JSON.stringify(uri)) && copies.delete(uri)) yield* Effect.ignore(Files.removeCopy(uri));
      }
    });
    const storeOrLog = Effect.catch(store, (failure) =>
      Effect.sync(() => Logger.warn('What was written is not kept on the phone', failure)),
    );
    const keepCurrent = (source: Source<unknown>) =>
      follow(source, () => Effect.andThen(Effect.sleep(pause), storeOrLog));
    const works = [
      noteCopies,
      ...[state, runtime.messenger, runtime.addressBook].map(({ source }) => keepCurrent(source)),
      Effect.forever(Effect.andThen(leavesFront, storeOrLog)), // in the background, the system may end the app
    ];
    for (const work of works) yield* run(work, 'Failed to keep what was written');
    // Some requests wait for this save, so slow storage must not block them.
    yield* runtime.keepNow.set(Effect.raceFirst(storeOrLog, Effect.sleep(pause)));
    yield* Scope.addFinalizer(scope, storeOrLog);
  });

/** Parses the saved JSON texts, and skips unreadable ones. */
const readEach = (texts: readonly string[]) =>
  Effect.gen(function* () {
    if (texts.length === 0) return [];
    const { Writing } = yield* format.load;
    return texts.flatMap((text) => {
      const json = parseJson(text);
      const writing = json instanceof JsonFailure ? json : Writing.read(json);
      if (!(writing instanceof JsonFailure)) return writing;
      Logger.warn('What was written before cannot be read', writing);
      return [];
    });
  });

/** Sends what another browser window was sending when it was closed. The next window that opens gets the rest. */
export const sendLeft = (workers: PushWorkers) => {
  const take = (text: string) =>
    Effect.gen(function* () {
      const [left] = yield* readEach([text]);
      if (!left) return text;
      const { Writing, kindsIn, sendOn } = yield* format.load;
      const rest = yield* sendOn(workers, left);
      yield* Effect.flatten(workers.runtime.keepNow.get); // save here before the other window's copy is removed
      return kindsIn(rest).length > 0 ? JSON.stringify(Writing.write(rest)) : undefined;
    });
  const takeNext = LocalStorageRuntime.takeLeft(workers.userId, take);
  return Effect.forever(logFailure(takeNext, 'Failed to go on with what another window was sending'));
};

const keptFor = (userId: UserId) => Effect.flatMap(LocalStorageRuntime.writing(userId), readEach);

/** The user who signed in last, even if the app has restarted since. */
export const lastUser = (runtime: MobileRuntime) =>
  Effect.suspend(() => {
    const userId = latest.get(runtime)?.userId;
    return userId ? Effect.succeed(userId) : LocalStorageRuntime.lastUser;
  });

/** The kinds of unsent content that the last user has left, in this browser window and in others. */
export const unsent = (runtime: MobileRuntime) =>
  Effect.gen(function* () {
    const userId = yield* lastUser(runtime);
    if (!userId) return [];
    const { writingIn, kindsIn, join } = yield* format.load;
    const before = latest.get(runtime);
    const here = before ? [writingIn(before)] : yield* keptFor(userId);
    const elsewhere = yield* readEach(yield* LocalStorageRuntime.writingElsewhere(userId));
    return kindsIn(join([...here, ...elsewhere]));
  });

export const lastSession = (runtime: MobileRuntime) => latest.get(runtime);
/** Forgets the last session, so that its unsent content is no longer saved or restored. */
export const forgetSession = (runtime: MobileRuntime) => Effect.sync(() => latest.delete(runtime));

interface Begun {
  readonly state: MainScreenState;
  /** The screens to reopen, on which the user was writing. Absent if the saved content could not be read. */
  readonly interrupted?: NavigationState;
}

/** The initial state of a session, with the content that its user has left unsent. */
export const beginWith = (initial: MainScreenState, runtime: MobileRuntime, userId: UserId): Effect.Effect<Begun> => {
  const begun = Effect.gen(function* () {
    const before = latest.get(runtime);
    const nothing: Begun = { state: initial, interrupted: [] };
    if (before && before.userId !== userId) yield* makeCalls(before).endAll;
    if (before?.userId === userId) {
      const { writingIn, resume } = yield* format.load;
      return resume(initial, writingIn(before), userId);
    }
    const kept = yield* keptFor(userId);
    if (kept.length === 0) return nothing;
    const { giveBack, resume, join } = yield* format.load;
    const writing = join(kept);
    yield* giveBack(runtime, writing, userId);
    return resume(initial, writing, userId);
  });
  return Effect.catchCause(begun, (cause) => {
    Logger.warn('What was written before cannot be looked up', Cause.squash(cause));
    return Effect.succeed({ state: initial });
  });
};
