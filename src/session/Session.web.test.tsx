import * as TestClock from 'effect/testing/TestClock';
import { expect, test, vi } from 'vitest';
import { openServer } from '../../standin/client';
import { Effect, HashMap, Redacted } from '../effect';
import { build } from '../services/MobileRuntime';
import { openSession } from './Session';

test('the app knows its company after the sign-in, and connects again by itself', () =>
  Effect.gen(function* () {
    const [error, warn] = (['error', 'warn', 'info'] as const).map((level) =>
      vi.spyOn(console, level).mockImplementation(() => {}),
    );
    const server = yield* Effect.promise(() => openServer({ greets: true }));
    const runtime = yield* build;
    const { httpService } = runtime;
    yield* httpService.useServers([server]);
    const [userName, password] = ['ann@example.com', Redacted.make('welcome')];
    const user = yield* httpService.login(userName, password);
    yield* httpService.rememberCredentials({ userName, password, ...user });

    const session = yield* openSession(runtime, user);
    const now = () => Effect.runSync(session.state.get);
    const until = (check: () => void) => Effect.promise(() => vi.waitFor(check, { timeout: 4000 }));
    yield* until(() => {
      const { userAuxTeam, taskNotifications, tasks } = now();
      expect(userAuxTeam).toMatchObject({ usersLoaded: true, currentUser: { id: user.userId } });
      expect(userAuxTeam.downloadedAvatars.size).toBeGreaterThan(0);
      expect(HashMap.size(taskNotifications.notificationTasks)).toBeGreaterThan(0);
      expect(HashMap.size(tasks.taskList)).toBeGreaterThan(0);
    });
    const { connectionId } = now();
    expect([...error!.mock.calls, ...warn!.mock.calls]).toEqual([]);

    yield* Effect.promise(server.cutSockets);
    yield* until(() => expect(now()).not.toHaveProperty('connectionId'));
    yield* TestClock.adjust('5 seconds');
    yield* until(() => expect(now()).toHaveProperty('connectionId'));
    expect(now().connectionId).not.toBe(connectionId);

    yield* session.signOut;
    expect(now()).not.toHaveProperty('connectionId');
    yield* Effect.promise(server.kill);
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise));
