import { JsonFailure } from '../../core/JsonFailure';
import { Logger } from '../../core/Logger';
import { lazyImport } from '../../core/lazyImport';
import { parseJson } from '../../core/parseJson';
import { forEachValue, type Source } from '../../core/SourceRef';
import { catchAndLogFailure } from '../../core/work';
import { Cause, Deferred, Effect, Scope } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import * as Files from '../../platform/Files';
import { untilBackground } from '../../platform/foreground';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';
import type { MobileRuntime } from '../../services/MobileRuntime';
import type { NavigationState } from '../../services/navigation/Route';
import { makeCalls } from '../call/Calls';
import type { MainScreenState } from '../MainScreenState';
import type { SessionParts } from '../push/PushRow';
import type { SessionContext } from '../SessionContext';

/** How long changes are collected before they are saved. */
const saveDelay = '1 second';

const unsentContentModule = lazyImport(() => import('./UnsentContent'));

/**
 * The latest session. Kept even after the session has ended, because its state has the user's unsent content. The key is
 * not the runtime itself, because the app copies that when the language or the time zone changes.
 */
const lastSessions = new WeakMap<MobileRuntime['loggedUser'], SessionContext>();
export const getLastSession = ({ loggedUser }: MobileRuntime) => lastSessions.get(loggedUser);
/** Forgets the last session, so that its unsent content is no longer saved or restored. */
export const forgetSession = ({ loggedUser }: MobileRuntime) => Effect.sync(() => lastSessions.delete(loggedUser));

/** Remembers the session, so that its user finds the unsent content again after being offline. */
export const rememberSession = (context: SessionContext) =>
  Effect.andThen(
    LocalStorageRuntime.setLastUser(context.userId),
    Effect.sync(() => lastSessions.set(context.runtime.loggedUser, context)),
  );

/**
 * Saves the user's unsent content on the device until the scope closes, since the system may terminate the app at any
 * time. Completes `savingFailed` if the device cannot store the content.
 */
export const autosaveUnsentContent = (
  context: SessionContext,
  scope: Scope.Scope,
  savingFailed: Deferred.Deferred<void>,
) =>
  Effect.gen(function* () {
    const { state, userId, runtime, run } = context;
    let stored: string | undefined;
    /** URIs of the local copies of outgoing files. A copy is deleted once the saved content no longer refers to it. */
    const fileCopyUris = new Set<string>();
    const trackFileCopies = forEachValue(runtime.outgoingFiles.source, (files) =>
      Effect.sync(() => {
        for (const { uri } of files) fileCopyUris.add(uri);
      }),
    );
    const saveChanges = Effect.gen(function* () {
      if (getLastSession(runtime) !== context) return; // the user has logged out, or another session has begun
      const { UnsentContent, collectUnsentContent, findUnsentKinds } = yield* unsentContentModule.load;
      const copied = [...fileCopyUris];
      const writing = collectUnsentContent(context);
      const json = UnsentContent.write(writing);
      if (json instanceof JsonFailure) return yield* Effect.fail(json);
      const text = JSON.stringify(json);
      if (text !== stored) {
        yield* Effect.tapError(LocalStorageRuntime.saveDrafts(userId, text), () =>
          findUnsentKinds(writing).length > 0 ? Deferred.succeed(savingFailed, undefined) : Effect.void,
        );
        stored = text;
      }
      // Delete copies only after saving: if the app closed in between, it would later try to send a deleted file.
      for (const uri of copied) {
        if (!text.includes(JSON.stringify(uri)) && fileCopyUris.delete(uri))
          yield* Effect.ignore(Files.removePickedCopy(uri));
      }
    });
    const saveOrLog = Effect.catch(saveChanges, (failure) =>
      Effect.sync(() => Logger.warn('Failed to save drafts', failure)),
    );
    // In the background, saves at once: the system may terminate the app there, and Android stops its timers.
    const untilSaveDue = Effect.raceFirst(Effect.sleep(saveDelay), untilBackground);
    const saveOnChange = (source: Source<unknown>) =>
      forEachValue(source, () => Effect.andThen(untilSaveDue, saveOrLog));
    const works = [
      trackFileCopies,
      ...[state, runtime.messenger, runtime.addressBook].map(({ source }) => saveOnChange(source)),
    ];
    for (const work of works) yield* run(work, 'Failed to watch drafts for changes');
    // Requests that send user input wait for this save. The time limit ensures that slow storage does not block them.
    yield* runtime.saveDrafts.set(Effect.raceFirst(saveOrLog, Effect.sleep(saveDelay)));
    yield* Scope.addFinalizer(scope, saveOrLog);
  });

/** Parses the saved texts, which have one JSON value in each line, and skips unreadable ones. */
const parseSavedContent = (texts: readonly string[]) =>
  Effect.gen(function* () {
    if (texts.length === 0) return [];
    const { UnsentContent } = yield* unsentContentModule.load;
    const lines = texts.flatMap((text) => text.split('\n'));
    return lines.flatMap((text) => {
      const json = parseJson(text);
      const writing = json instanceof JsonFailure ? json : UnsentContent.read(json);
      if (!(writing instanceof JsonFailure)) return writing;
      Logger.warn('Failed to read saved drafts', writing);
      return [];
    });
  });

/**
 * Whenever another browser window is closed, sends that window's pending messages and files. The rest, such as drafts,
 * is left for the next window that opens.
 */
export const sendForClosedWindows = (parts: SessionParts) => {
  const take = (text: string) =>
    Effect.gen(function* () {
      const contents = yield* parseSavedContent([text]);
      if (contents.length === 0) return text;
      const { UnsentContent, findUnsentKinds, mergeUnsentContent, sendPendingContent } =
        yield* unsentContentModule.load;
      const rest = yield* sendPendingContent(parts, mergeUnsentContent(contents));
      // This window has to save the content before the closed window's copy is removed.
      yield* Effect.flatten(parts.runtime.saveDrafts.get);
      return findUnsentKinds(rest).length > 0 ? JSON.stringify(UnsentContent.write(rest)) : undefined;
    });
  const takeNext = LocalStorageRuntime.takeOverClosedWindow(parts.userId, take);
  return Effect.forever(catchAndLogFailure(takeNext, 'Failed to send the pending messages of a closed window'));
};

const loadSavedContent = (userId: UserId) => Effect.flatMap(LocalStorageRuntime.loadDrafts(userId), parseSavedContent);

/** The user who signed in last, even if the app has restarted since. */
export const findLastUserId = (runtime: MobileRuntime) =>
  Effect.suspend(() => {
    const userId = getLastSession(runtime)?.userId;
    return userId ? Effect.succeed(userId) : LocalStorageRuntime.lastUser;
  });

/** Finds out which kinds of unsent content the last user has, in this browser window and in others. */
export const loadUnsentKinds = (runtime: MobileRuntime) =>
  Effect.gen(function* () {
    const userId = yield* findLastUserId(runtime);
    if (!userId) return [];
    const { collectUnsentContent, findUnsentKinds, mergeUnsentContent } = yield* unsentContentModule.load;
    const before = getLastSession(runtime);
    const here = before ? [collectUnsentContent(before)] : yield* loadSavedContent(userId);
    const elsewhere = yield* parseSavedContent(yield* LocalStorageRuntime.loadOtherDrafts(userId));
    return findUnsentKinds(mergeUnsentContent([...here, ...elsewhere]));
  });

interface RestoredSession {
  readonly state: MainScreenState;
  readonly screensToReopen: NavigationState;
}

/**
 * Returns the initial state of a session, with the user's unsent content. If a different user was signed in before,
 * ends that user's calls on this device.
 */
export const restoreSession = (
  initial: MainScreenState,
  runtime: MobileRuntime,
  userId: UserId,
): Effect.Effect<RestoredSession> => {
  const nothing: RestoredSession = { state: initial, screensToReopen: [] };
  const restore = Effect.gen(function* () {
    const before = getLastSession(runtime);
    if (before && before.userId !== userId) {
      yield* makeCalls(before).removeAll;
      yield* forgetSession(runtime); // from now on, the services have the new user's content
    }
    if (before?.userId === userId) {
      const { collectUnsentContent, restoreToState } = yield* unsentContentModule.load;
      return restoreToState(initial, collectUnsentContent(before), userId);
    }
    const kept = yield* loadSavedContent(userId);
    if (kept.length === 0) return nothing;
    const { restoreToServices, restoreToState, mergeUnsentContent } = yield* unsentContentModule.load;
    const writing = mergeUnsentContent(kept);
    yield* restoreToServices(runtime, writing, userId);
    return restoreToState(initial, writing, userId);
  });
  return Effect.catchCause(restore, (cause) => {
    Logger.warn('Failed to restore drafts', Cause.squash(cause));
    return Effect.as(LocalStorageRuntime.keepStoredDrafts(userId), nothing);
  });
};
