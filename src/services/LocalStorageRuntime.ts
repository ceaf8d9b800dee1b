import { fromString } from '../core/Id';
import { JsonFailure } from '../core/JsonFailure';
import { Effect } from '../effect';
import type { AvatarId, UserId } from '../messages/shared/Ids';
import * as KeyValueStore from '../platform/KeyValueStore';

const offlineKey = 'offline-state';
const avatarKey = (userId: UserId) => `user-avatar/${userId}`;

const readOrNothing = (key: string) => Effect.orElseSucceed(KeyValueStore.get(key), () => undefined);

/** What the app keeps on the phone between two runs. A value that cannot be read counts as absent. */
export const LocalStorageRuntime = {
  offlineState: Effect.map(readOrNothing(offlineKey), (text) => text?.toLowerCase() === 'true'),
  setOfflineState: (offline: boolean) => KeyValueStore.set(offlineKey, String(offline)),
  userAvatar: (userId: UserId) =>
    Effect.map(readOrNothing(avatarKey(userId)), (text) => {
      const avatar = fromString(text ?? '');
      return avatar instanceof JsonFailure ? undefined : (avatar as AvatarId);
    }),
  setUserAvatar: (userId: UserId, avatar: AvatarId) => KeyValueStore.set(avatarKey(userId), avatar),
  forgetUserAvatar: (userId: UserId) => KeyValueStore.remove(avatarKey(userId)),
};
export type LocalStorageRuntime = typeof LocalStorageRuntime;
