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
const writingKeys = 'writing/';
const writingKey = (userId: UserId) => writingKeys + userId;

const readOrNothing = (key: string) => Effect.orElseSucceed(KeyValueStore.get(key), () => undefined);
const readId = <A extends Id>(key: string) =>
  Effect.map(readOrNothing(key), (text) => {
    const id = fromString(text ?? '');
    return id instanceof JsonFailure ? undefined : (id as A);
  });

const readAll = (keys: readonly string[]) =>
  Effect.map(Effect.forEach(keys, readOrNothing), (texts) => texts.flatMap((text) => text ?? []));
const readEach = (places: (key: string) => readonly string[]) => (userId: UserId) =>
  Effect.suspend(() => readAll(places(writingKey(userId))));
const removeEach = (places: readonly string[]) => Effect.forEach(places, KeyValueStore.remove, { discard: true });

/** What the app keeps on the phone between two runs. A value that cannot be read counts as absent. */
export const LocalStorageRuntime = {
  offlineState: Effect.map(readOrNothing(offlineKey), (text) => text?.toLowerCase() === 'true'),
  /** What cannot be stored holds until the app ends, and keeps nobody from working. */
  setOfflineState: (offline: boolean) =>
    Effect.catch(KeyValueStore.set(offlineKey, String(offline)), ({ message }) =>
      Effect.sync(() => Logger.warn('The offline state is not remembered', message)),
    ),
  userAvatar: (userId: UserId) => readId<AvatarId>(avatarKey(userId)),
  setUserAvatar: (userId: UserId, avatar: AvatarId) => KeyValueStore.set(avatarKey(userId), avatar),
  forgetUserAvatar: (userId: UserId) => KeyValueStore.remove(avatarKey(userId)),
  /** What the user has written and not sent. No other window of a browser is given it too. */
  writing: (userId: UserId) =>
    Effect.andThen(Effect.ignore(Windows.takeOver(writingKey(userId))), readEach(Windows.ownPlaces)(userId)),
  /** The same of other windows. */
  writingElsewhere: readEach(Windows.otherPlaces),
  /** The same of all users of this phone. */
  allWriting: Effect.flatMap(KeyValueStore.keys, (keys) => readAll(keys.filter((key) => key.startsWith(writingKeys)))),
  /** Hands over what a window has left as soon as it is closed. What is given back waits for the next one that opens. */
  takeLeft: (userId: UserId, take: (text: string) => Effect.Effect<string | undefined, unknown>) =>
    Effect.flatMap(Windows.nextClosed(writingKey(userId)), ({ place, release }) => {
      const work = Effect.gen(function* () {
        const text = yield* KeyValueStore.get(place);
        const rest = text && (yield* take(text));
        if (rest !== text) yield* rest ? KeyValueStore.set(place, rest) : KeyValueStore.remove(place);
      });
      return Effect.ensuring(work, release);
    }),
  setWriting: (userId: UserId, text: string) =>
    Effect.suspend(() => {
      const [own, ...takenOver] = Windows.ownPlaces(writingKey(userId));
      return Effect.andThen(KeyValueStore.set(own, text), removeEach(takenOver));
    }),
  forgetWriting: (userId: UserId) =>
    Effect.suspend(() => {
      const key = writingKey(userId);
      return removeEach([...Windows.ownPlaces(key), ...Windows.otherPlaces(key)]);
    }),
  /** Whether the phone is to refuse the user's calls. Nothing here sets it. */
  rejectCalls: (userId: UserId) =>
    Effect.orElseSucceed(SharedPreferences.getBoolean(`user-settings/${userId}/rejectCalls`), () => false),
  /** Who has signed in last, and can still log out while the app is offline. */
  lastUser: readId<UserId>(lastUserKey),
  /** Where this cannot be stored, nobody counts as the last one: else a log-out would delete what somebody else wrote. */
  setLastUser: (userId: UserId) =>
    Effect.catch(KeyValueStore.set(lastUserKey, userId), () => Effect.ignore(KeyValueStore.remove(lastUserKey))),
};
export type LocalStorageRuntime = typeof LocalStorageRuntime;
