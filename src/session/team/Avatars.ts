import { changeIn } from '../../core/change';
import type { Token } from '../../core/HttpService';
import { inGroups } from '../../core/inGroups';
import { Logger } from '../../core/Logger';
import { Effect, Result } from '../../effect';
import type { AvatarId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as Files from '../../platform/Files';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';
import type { SessionContext } from '../SessionContext';

type Avatar = readonly [UserId, AvatarId];

/** One after the other would take long in a large company. */
const forAll = <A, B, E>(items: readonly A[], ask: (item: A) => Effect.Effect<B, E>) =>
  Effect.forEach(items, ask, { concurrency: 'unbounded' });

/** Time for the next pictures to come, since all that shows users is drawn again with each change. */
const pause = '250 millis';

/** Keeps the pictures of users on this phone. Each is fetched only when it has changed. */
export const makeAvatars = ({ runtime: { httpService, fileDownload }, state, run }: SessionContext) => {
  const show = (avatars: readonly Avatar[]) =>
    state
      .part('userAuxTeam')
      .update((team) =>
        changeIn(team, 'downloadedAvatars', (shown) => new Set([...shown, ...avatars.map(([, avatar]) => avatar)])),
      );
  const showSoon = inGroups((avatars: readonly Avatar[]) => Effect.andThen(show(avatars), Effect.sleep(pause)));
  const fetch = ([userId, avatar]: Avatar, token: Effect.Effect<Token, unknown>) =>
    Effect.gen(function* () {
      const answer = yield* Effect.result(
        token.pipe(
          Effect.flatMap((known) => fileDownload.downloadAvatar(userId, known)),
          Effect.andThen(Effect.ignore(LocalStorageRuntime.setUserAvatar(userId, avatar))),
        ),
      );
      if (Result.isSuccess(answer)) yield* run(showSoon([userId, avatar]), 'Failed to show pictures');
      else Logger.info(`Failed to download users avatar ${userId}`, answer.failure);
    });

  return {
    refresh: (users: readonly UserInfo[]) =>
      Effect.gen(function* () {
        const kept = yield* Files.list(`${Files.documentsDirectory}/avatars`);
        if (kept.length === 0) yield* forAll(users, ({ id }) => LocalStorageRuntime.forgetUserAvatar(id));

        const avatars = users.flatMap(({ id, avatar }): Avatar[] => (avatar ? [[id, avatar]] : []));
        const known = yield* forAll(avatars, ([id]) => LocalStorageRuntime.userAvatar(id));
        const missing = avatars.filter(([, avatar], at) => known[at] !== avatar);
        yield* show(avatars.filter(([, avatar], at) => known[at] === avatar));
        const token = yield* Effect.cached(httpService.token({ verify: true }));
        // The rest of the line is for what the user does.
        yield* Effect.forEach(missing, (avatar) => fetch(avatar, token), { concurrency: 2 });
      }),
  };
};
export type Avatars = ReturnType<typeof makeAvatars>;
