import { fromString, type Id } from '../core/Id';
import { JsonFailure } from '../core/JsonFailure';
import { Logger } from '../core/Logger';
import { Effect } from '../effect';
import type { AvatarId, UserId } from '../messages/shared/Ids';
import * as KeyValueStore from '../platform/KeyValueStore';
import * as SharedPreferences from '../platform/SharedPreferences';
import * as Windows from '../platform/Windows';

const offlineKey = 'offline-state';
const avatarKey = (userId: UserId) => `user-avatar/${userId}`;
const lastUserKey = 'last-user';
const draftKeyPrefix = 'writing/';
const draftKey = (userId: UserId) => draftKeyPrefix + userId;

const readIfPresent = (key: string) => Effect.orElseSucceed(KeyValueStore.get(key), () => undefined);
const readId = <A extends Id>(key: string) =>
  Effect.map(readIfPresent(key), (text) => {
    const id = fromString(text ?? '');
    return id instanceof JsonFailure ? undefined : (id as A);
  });

const readDrafts = (keys: readonly string[]) =>
  Effect.map(Effect.forEach(keys, KeyValueStore.get), (texts) => texts.flatMap((text) => text ?? []));
const readDraftsFrom = (findStorageKeys: (key: string) => readonly string[]) => (userId: UserId) =>
  Effect.suspend(() => readDrafts(findStorageKeys(draftKey(userId))));
const readOwnDrafts = readDraftsFrom(Windows.ownStorageKeys);
const removeKeys = (keys: readonly string[]) => Effect.forEach(keys, KeyValueStore.remove, { discard: true });

/** The drafts to keep for each user, as `keepStoredDrafts` explains. Undefined until `saveDrafts` has read them. */
const draftsToKeep = new Map<UserId, readonly string[] | undefined>();

/** The settings, ids and drafts that the app stores on the device. Unreadable settings and ids are treated as missing. */
export const LocalStorageRuntime = {
  offlineState: Effect.map(readIfPresent(offlineKey), (text) => text?.toLowerCase() === 'true'),
  /** If storing the state fails, only logs the error. The state is then lost when the app is closed. */
  setOfflineState: (offline: boolean) =>
    Effect.catch(KeyValueStore.set(offlineKey, String(offline)), ({ message }) =>
      Effect.sync(() => Logger.warn('Failed to save the offline state', message)),
    ),
  userAvatar: (userId: UserId) => readId<AvatarId>(avatarKey(userId)),
  setUserAvatar: (userId: UserId, avatar: AvatarId) => KeyValueStore.set(avatarKey(userId), avatar),
  deleteUserAvatar: (userId: UserId) => KeyValueStore.remove(avatarKey(userId)),
  /**
   * Loads the user's drafts and unsent messages. A browser window first takes over those of closed windows, so that no
   * other window restores them too.
   */
  loadDrafts: (userId: UserId) =>
    Effect.ignore(Windows.claimStorageKeys(draftKey(userId))).pipe(
      Effect.andThen(readOwnDrafts(userId)),
      Effect.tap(() => Effect.sync(() => draftsToKeep.delete(userId))),
    ),
  /**
   * Makes `saveDrafts` add a line to the stored drafts instead of replacing them. Needed if they could not be restored.
   * The next start of the app then restores them together with the new ones.
   */
  keepStoredDrafts: (userId: UserId) => Effect.sync(() => draftsToKeep.set(userId, undefined)),
  /** Loads the drafts and unsent messages of the user's other browser windows, and those that could not be restored. */
  loadOtherDrafts: (userId: UserId) =>
    Effect.map(readDraftsFrom(Windows.otherStorageKeys)(userId), (texts) => [
      ...texts,
      ...(draftsToKeep.get(userId) ?? []),
    ]),
  /** Loads the drafts and unsent messages of every user of this device. */
  loadDraftsOfAllUsers: Effect.flatMap(KeyValueStore.keys, (keys) =>
    readDrafts(keys.filter((key) => key.startsWith(draftKeyPrefix))),
  ),
  /**
   * Waits until another browser window is closed, then passes that window's drafts and unsent messages to `take`.
   * Stores the text that `take` returns, for the next window that opens.
   */
  takeOverClosedWindow: (userId: UserId, take: (text: string) => Effect.Effect<string | undefined, unknown>) =>
    Effect.flatMap(Windows.waitForClosedWindow(draftKey(userId)), ({ storageKey, release }) => {
      const work = Effect.gen(function* () {
        const text = yield* KeyValueStore.get(storageKey);
        const rest = text && (yield* take(text));
        if (rest !== text) yield* rest ? KeyValueStore.set(storageKey, rest) : KeyValueStore.remove(storageKey);
      });
      return Effect.ensuring(work, release);
    }),
  saveDrafts: (userId: UserId, text: string) =>
    Effect.gen(function* () {
      if (draftsToKeep.has(userId)) {
        const stored = yield* readOwnDrafts(userId);
        // Only the first result counts, because later ones include new drafts.
        draftsToKeep.set(userId, draftsToKeep.get(userId) ?? stored);
      }
      const [own, ...takenOver] = Windows.ownStorageKeys(draftKey(userId));
      yield* KeyValueStore.set(own, [...(draftsToKeep.get(userId) ?? []), text].join('\n'));
      yield* removeKeys(takenOver);
    }),
  deleteDrafts: (userId: UserId) =>
    Effect.suspend(() => {
      const key = draftKey(userId);
      return removeKeys([...Windows.ownStorageKeys(key), ...Windows.otherStorageKeys(key)]);
    }),
  /** Whether the phone should reject calls to the user. The app neither changes nor reads this preference yet. */
  shouldRejectCalls: (userId: UserId) =>
    Effect.orElseSucceed(SharedPreferences.getBoolean(`user-settings/${userId}/rejectCalls`), () => false),
  /** The user who signed in last. Needed to delete the user's drafts when logging out offline after a restart. */
  lastUser: readId<UserId>(lastUserKey),
  /**
   * Stores the user who has signed in. If that fails, removes the previous user's id, so that a log-out cannot delete
   * that user's drafts.
   */
  setLastUser: (userId: UserId) =>
    Effect.catch(KeyValueStore.set(lastUserKey, userId), () => Effect.ignore(KeyValueStore.remove(lastUserKey))),
};
export type LocalStorageRuntime = typeof LocalStorageRuntime;
