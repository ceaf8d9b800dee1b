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

const pause = '1 second';

const format = later(() => import('./Writing'));

/** The last session, with what its user has written there. */
const latest = new WeakMap<MobileRuntime, SessionContext>();

/** What a user has written and not sent waits for them while they are offline. */
export const awaitReturn = (context: SessionContext) =>
  Effect.andThen(
    LocalStorageRuntime.setLastUser(context.userId),
    Effect.sync(() => latest.set(context.runtime, context)),
  );

/** Keeps it on the phone too, which may end the app. `notKept` is done when something cannot be stored there. */
export const keepWriting = (context: SessionContext, scope: Scope.Scope, notKept: Deferred.Deferred<void>) =>
  Effect.gen(function* () {
    const { state, userId, runtime, run } = context;
    let stored: string | undefined;
    /** Where the phone has copies of files that were sent. */
    const copies = new Set<string>();
    const noteCopies = follow(runtime.outgoingFiles.source, (files) =>
      Effect.sync(() => {
        for (const { uri } of files) copies.add(uri);
      }),
    );
    const store = Effect.gen(function* () {
      if (latest.get(runtime) !== context) return; // forgotten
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
      // Not before: if the app ended meanwhile, the file would be sent again, and missed.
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
      Effect.forever(Effect.andThen(leavesFront, storeOrLog)), // it may not come back
    ];
    for (const work of works) yield* run(work, 'Failed to keep what was written');
    yield* runtime.keepNow.set(Effect.raceFirst(storeOrLog, Effect.sleep(pause))); // a busy store holds up nothing
    yield* Scope.addFinalizer(scope, storeOrLog);
  });

/** Leaves out what cannot be read. */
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

/** Goes on with what another window was sending when it was closed. The rest waits for the next one that opens. */
export const sendLeft = (workers: PushWorkers) => {
  const take = (text: string) =>
    Effect.gen(function* () {
      const [left] = yield* readEach([text]);
      if (!left) return text;
      const { Writing, kindsIn, sendOn } = yield* format.load;
      const rest = yield* sendOn(workers, left);
      yield* Effect.flatten(workers.runtime.keepNow.get); // here first
      return kindsIn(rest).length > 0 ? JSON.stringify(Writing.write(rest)) : undefined;
    });
  const takeNext = LocalStorageRuntime.takeLeft(workers.userId, take);
  return Effect.forever(logFailure(takeNext, 'Failed to go on with what another window was sending'));
};

const keptFor = (userId: UserId) => Effect.flatMap(LocalStorageRuntime.writing(userId), readEach);

/** The user who is offline. The app may have ended since they signed in. */
export const lastUser = (runtime: MobileRuntime) =>
  Effect.suspend(() => {
    const userId = latest.get(runtime)?.userId;
    return userId ? Effect.succeed(userId) : LocalStorageRuntime.lastUser;
  });

/** What the user who is offline has written and not sent, by its kinds. */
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
/** From now on nothing of the last session is kept. */
export const forgetSession = (runtime: MobileRuntime) => Effect.sync(() => latest.delete(runtime));

interface Begun {
  readonly state: MainScreenState;
  /** The screens on which the user was writing, if that could be found out. They are still to be opened. */
  readonly interrupted?: NavigationState;
}

/** A new session begins with what its user had written before. */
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
