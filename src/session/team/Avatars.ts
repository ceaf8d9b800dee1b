import { changeField } from '../../core/change';
import type { Token } from '../../core/HttpService';
import { Logger } from '../../core/Logger';
import { makeBatcher } from '../../core/makeBatcher';
import { makeTakeLatest } from '../../core/takeLatest';
import { Effect, Result } from '../../effect';
import type { AvatarId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as Files from '../../platform/Files';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';
import type { SessionContext } from '../SessionContext';

type Avatar = readonly [UserId, AvatarId];

/** Runs `ask` for all items in parallel, because one at a time would take too long in a large company. */
const runForAll = <A, B, E>(items: readonly A[], ask: (item: A) => Effect.Effect<B, E>) =>
  Effect.forEach(items, ask, { concurrency: 'unbounded' });

/** The minimum time between updates that show newly downloaded avatars. Each update renders the user lists again. */
const redrawDelay = '250 millis';

/** Downloads the avatars of users to the device, except for avatars that are already there. */
export const makeAvatars = ({ runtime: { httpService, fileDownload }, state, run }: SessionContext) => {
  const show = (avatars: readonly Avatar[]) =>
    state
      .part('userAuxTeam')
      .update((team) =>
        changeField(team, 'downloadedAvatars', (shown) => new Set([...shown, ...avatars.map(([, avatar]) => avatar)])),
      );
  const showInBatches = makeBatcher((avatars: readonly Avatar[]) =>
    Effect.andThen(show(avatars), Effect.sleep(redrawDelay)),
  );
  const downloadAvatar = ([userId, avatar]: Avatar, token: Effect.Effect<Token, unknown>) =>
    Effect.gen(function* () {
      const answer = yield* Effect.result(
        token.pipe(
          Effect.flatMap((known) => fileDownload.downloadAvatar(userId, known)),
          Effect.andThen(Effect.ignore(LocalStorageRuntime.setUserAvatar(userId, avatar))),
        ),
      );
      if (Result.isSuccess(answer)) yield* run(showInBatches([userId, avatar]), 'Failed to show an avatar');
      else Logger.info(`Failed to download users avatar ${userId}`, answer.failure);
    });

  const refresh = (users: readonly UserInfo[]) =>
    Effect.gen(function* () {
      // If the files are gone, forgets which avatars were downloaded, so that they are downloaded again.
      const kept = yield* Files.list(`${Files.documentsDirectory}/avatars`);
      if (kept.length === 0) yield* runForAll(users, ({ id }) => LocalStorageRuntime.deleteUserAvatar(id));

      const avatars = users.flatMap(({ id, avatar }): Avatar[] => (avatar ? [[id, avatar]] : []));
      const known = yield* runForAll(avatars, ([id]) => LocalStorageRuntime.userAvatar(id));
      const missing = avatars.filter(([, avatar], at) => known[at] !== avatar);
      yield* show(avatars.filter(([, avatar], at) => known[at] === avatar));
      const token = yield* Effect.cached(httpService.token({ verify: true }));
      // Only two at a time, to leave bandwidth for the user's own requests.
      yield* Effect.forEach(missing, (avatar) => downloadAvatar(avatar, token), { concurrency: 2 });
    });
  const takeLatest = makeTakeLatest<'all'>();

  return {
    refresh,
    /**
     * Refreshes the avatars of all users. Ends the previous run, so that downloads do not pile up when the app reconnects
     * several times. Browsers open only six connections to a server, and all other requests would have to wait.
     */
    refreshAll: (users: readonly UserInfo[]) => takeLatest('all', refresh(users)),
  };
};
export type Avatars = ReturnType<typeof makeAvatars>;
