import { fromString } from '../core/Id';
import { JsonFailure } from '../core/JsonFailure';
import { Logger } from '../core/Logger';
import { Effect } from '../effect';
import type { AvatarId, UserId } from '../messages/shared/Ids';
import * as KeyValueStore from '../platform/KeyValueStore';

const offlineKey = 'offline-state';
const avatarKey = (userId: UserId) => `user-avatar/${userId}`;
const writingKey = (userId: UserId) => `writing/${userId}`;

const readOrNothing = (key: string) => Effect.orElseSucceed(KeyValueStore.get(key), () => undefined);

/** What the app keeps on the phone between two runs. A value that cannot be read counts as absent. */
export const LocalStorageRuntime = {
  offlineState: Effect.map(readOrNothing(offlineKey), (text) => text?.toLowerCase() === 'true'),
  /** What cannot be stored holds until the app ends, and keeps nobody from working. */
  setOfflineState: (offline: boolean) =>
    Effect.catch(KeyValueStore.set(offlineKey, String(offline)), ({ message }) =>
      Effect.sync(() => Logger.warn('The offline state is not remembered', message)),
    ),
  userAvatar: (userId: UserId) =>
    Effect.map(readOrNothing(avatarKey(userId)), (text) => {
      const avatar = fromString(text ?? '');
      return avatar instanceof JsonFailure ? undefined : (avatar as AvatarId);
    }),
  setUserAvatar: (userId: UserId, avatar: AvatarId) => KeyValueStore.set(avatarKey(userId), avatar),
  forgetUserAvatar: (userId: UserId) => KeyValueStore.remove(avatarKey(userId)),
  /** What the user has written and not sent. */
  writing: (userId: UserId) => readOrNothing(writingKey(userId)),
  setWriting: (userId: UserId, text: string) => KeyValueStore.set(writingKey(userId), text),
};
export type LocalStorageRuntime = typeof LocalStorageRuntime;
