import * as TestClock from 'effect/testing/TestClock';
import { beforeEach, expect, test, vi } from 'vitest';
import { Logger } from '../../core/Logger';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { AvatarId, CustomerConfigId, UserId } from '../../messages/shared/Ids';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { initialMainScreenState } from '../MainScreenState';
import { handlePush } from '../push/dispatchPush';
import type { SessionParts } from '../push/PushRow';
import type { SessionContext } from '../SessionContext';
import { makeAvatars } from './Avatars';

const phone = vi.hoisted(() => ({ files: new Set<string>(), stored: new Map<string, string>() }));
vi.mock('../../platform/Files', () => ({
  documentsDirectory: '/documents',
  list: (folder: string) => Effect.sync(() => (folder === '/documents/avatars' ? [...phone.files] : [])),
}));
vi.mock('../../platform/KeyValueStore', () => ({
  get: (key: string) => Effect.sync(() => phone.stored.get(key)),
  keys: Effect.sync(() => [...phone.stored.keys()]),
  set: (key: string, text: string) => Effect.sync(() => phone.stored.set(key, text)),
  remove: (key: string) => Effect.sync(() => phone.stored.delete(key)),
}));

const id = (n: number) => `${String(n).padStart(8, '0')}-0000-1000-8000-000000000000`;
const user = (n: number, avatar?: number) => ({
  ...UserInfoSyntax.makeInvitedUser(id(n) as UserId, ''),
  ...(avatar && { avatar: id(avatar) as AvatarId }),
});
const key = (n: number) => `user-avatar/${id(n)}`;

/** Signs in. Downloads fail for the `broken` users. */
const signIn = (...broken: readonly number[]) => {
  const downloads: string[] = [];
  const state = makeSourceRef(initialMainScreenState(id(0) as CustomerConfigId, 0));
  const runtime = {
    httpService: { token: () => Effect.succeed('token') },
    fileDownload: {
      downloadAvatar: (userId: string) =>
        Effect.suspend(() => {
          downloads.push(userId);
          if (broken.some((n) => id(n) === userId)) return Effect.fail({ message: 'Unexpected status: 404' });
          phone.files.add(`${userId}.png`);
          return Effect.void;
        }),
    },
  };
  const run = (work: Effect.Effect<void>) => Effect.forkDetach(work, { startImmediately: true });
  const { refresh } = makeAvatars({ runtime, state, run } as unknown as SessionContext);
  let changes = 0;
  state.listen(() => changes++);
  return async (...users: readonly ReturnType<typeof user>[]) => {
    downloads.length = 0;
    changes = 0;
    const later = TestClock.adjust('1 second');
    await Effect.runPromise(Effect.provide(Effect.andThen(refresh(users), later), TestClock.layer()));
    const { downloadedAvatars } = Effect.runSync(state.get).userAuxTeam;
    return { downloads: [...downloads], shown: [...downloadedAvatars], changes };
  };
};

beforeEach(() => {
  phone.files.clear();
  phone.stored.clear();
});

test('downloads an avatar once, and again when the user has a new one', async () => {
  const first = signIn();
  expect(await first(user(1, 11), user(2))).toMatchObject({ downloads: [id(1)], shown: [id(11)] });
  expect(await first(user(1, 12))).toMatchObject({ downloads: [id(1)], shown: [id(11), id(12)] });
  expect(await signIn()(user(1, 12), user(3, 13))).toMatchObject({ downloads: [id(3)], shown: [id(12), id(13)] });
});

test('needs only a few updates to show many avatars that arrive together', async () => {
  const users = Array.from({ length: 50 }, (_, n) => user(n + 1, n + 101));
  const { shown, changes } = await signIn()(...users);
  expect(shown).toHaveLength(50);
  expect(changes).toBeLessThan(5);
});

test('skips an avatar that cannot be downloaded, and retries at the next sign-in', async () => {
  const info = vi.spyOn(Logger, 'info').mockImplementation(() => {});
  expect(await signIn(1)(user(1, 11), user(2, 12))).toMatchObject({ downloads: [id(1), id(2)], shown: [id(12)] });
  expect(info).toHaveBeenCalledWith(`Failed to download users avatar ${id(1)}`, { message: 'Unexpected status: 404' });
  expect(await signIn()(user(1, 11))).toMatchObject({ downloads: [id(1)], shown: [id(11)] });
  info.mockRestore();
});

test('downloads all avatars again if their files are missing', async () => {
  phone.stored.set(key(1), id(11)).set(key(2), id(12));
  expect(await signIn()(user(1, 11), user(2))).toMatchObject({ downloads: [id(1)], shown: [id(11)] });
  expect(phone.stored).toEqual(new Map([[key(1), id(11)]]));
});

test('ends unfinished downloads when the app reconnects, so that they do not pile up', async () => {
  let [started, running] = [0, 0];
  const stall = Effect.suspend(() => {
    started++;
    running++;
    return Effect.ensuring(
      Effect.never,
      Effect.sync(() => running--),
    );
  });
  const runtime = {
    httpService: { token: () => Effect.succeed('token') },
    fileDownload: { downloadAvatar: () => stall },
  };
  const state = makeSourceRef(initialMainScreenState(id(0) as CustomerConfigId, 0));
  const { refreshAll } = makeAvatars({ runtime, state } as unknown as SessionContext);
  for (const downloads of [2, 4, 6]) {
    Effect.runFork(refreshAll([user(1, 11), user(2, 12), user(3, 13)]));
    await vi.waitFor(() => expect([started, running]).toEqual([downloads, 2]));
  }
});

test('shows all avatars if the service sends the users in several parts', async () => {
  const runtime = {
    httpService: { token: () => Effect.succeed('token') },
    fileDownload: { downloadAvatar: () => Effect.sleep(20) },
    userStates: { stopWaitingForStates: Effect.void },
  };
  const state = makeSourceRef(initialMainScreenState(id(0) as CustomerConfigId, 0));
  const run = (work: Effect.Effect<void>) => Effect.forkDetach(work, { startImmediately: true });
  const context = { runtime, state, run } as unknown as SessionContext;
  const parts = { ...context, avatars: makeAvatars(context) } as SessionParts;
  for (const n of [1, 2]) {
    const users = new Map([[user(n).id, user(n, n + 10)]]);
    const message = { __tpe: 'ActiveUsers', users } as const;
    await Effect.runPromise(handlePush(parts, { type: 'UserAndTeamProfileUpdate', message }));
  }
  await vi.waitFor(() => expect([...state.now().userAuxTeam.downloadedAvatars].sort()).toEqual([id(11), id(12)]));
});
