import { changeIn } from '../core/change';
import type { Token } from '../core/HttpService';
import { Logger } from '../core/Logger';
import { Effect, Result } from '../effect';
import type { AvatarId, UserId } from '../messages/shared/Ids';
import type { UserInfo } from '../messages/user/UserInfo';
import * as Files from '../platform/Files';
import { LocalStorageRuntime } from '../services/LocalStorageRuntime';
import type { SessionContext } from './SessionContext';

type Avatar = readonly [UserId, AvatarId];

/** Keeps the pictures of users on this phone. Each is fetched only when it has changed. */
export const makeAvatars = ({ runtime: { httpService, fileDownload }, state }: SessionContext) => {
  const show = (avatars: readonly Avatar[]) =>
    state.update((held) =>
      changeIn(held, 'userAuxTeam', (team) =>
        changeIn(team, 'downloadedAvatars', (shown) => new Set([...shown, ...avatars.map(([, avatar]) => avatar)])),
      ),
    );
  const fetch = ([userId, avatar]: Avatar, token: Token) =>
    Effect.gen(function* () {
      const answer = yield* Effect.result(
        Effect.andThen(fileDownload.downloadAvatar(userId, token), LocalStorageRuntime.setUserAvatar(userId, avatar)),
      );
      if (Result.isSuccess(answer)) yield* show([[userId, avatar]]);
      else Logger.info(`Failed to download users avatar ${userId}`, answer.failure);
    });

  return {
    refresh: (users: readonly UserInfo[]) =>
      Effect.gen(function* () {
        const kept = yield* Files.list(`${Files.documentsDirectory}/avatars`);
        if (kept.length === 0) yield* Effect.forEach(users, ({ id }) => LocalStorageRuntime.forgetUserAvatar(id));

        const missing: Avatar[] = [];
        const stored: Avatar[] = [];
        for (const { id, avatar } of users) {
          if (!avatar) continue;
          const isStored = (yield* LocalStorageRuntime.userAvatar(id)) === avatar;
          (isStored ? stored : missing).push([id, avatar]);
        }
        yield* show(stored);
        if (missing.length === 0) return;
        const token = yield* httpService.token({ verify: true });
        yield* Effect.forEach(missing, (avatar) => fetch(avatar, token), { concurrency: 4 });
      }),
  };
};
export type Avatars = ReturnType<typeof makeAvatars>;
