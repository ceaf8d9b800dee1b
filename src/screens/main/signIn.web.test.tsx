import * as TestClock from 'effect/testing/TestClock';
import { expect, test, vi } from 'vitest';
import { openServer } from '../../../standin/client';
import { runWithTestClock, startPhone } from '../../../test/phone';
import { silenceConsole } from '../../../test/silenceConsole';
import type { Id } from '../../core/Id';
import { Effect, Fiber, Redacted, Result } from '../../effect';
import type { AddressBookId } from '../../messages/shared/Ids';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import * as CredentialStore from '../../platform/CredentialStore';
import * as Files from '../../platform/Files';
import { getIdNow } from '../../platform/IdSource';
import { build } from '../../services/MobileRuntime';
import { toMessengerTask } from '../../services/messenger/toMessengerTask';
import { StateManager } from '../../services/StateManager';
import { loadUnsentKinds } from '../../session/writing/saveUnsentContent';
import { collectUnsentContent, findUnsentKinds } from '../../session/writing/UnsentContent';
import { forgetUser } from './LogOut';
import { signIn, storedCredentials } from './signIn';

silenceConsole();

const as = (name: string) => ({ userName: `${name}@example.com`, password: Redacted.make('welcome') });

const setUp = Effect.gen(function* () {
  const server = yield* Effect.acquireRelease(
    Effect.promise(() => openServer()),
    (opened) => Effect.promise(opened.kill),
  );
  const runtime = yield* build;
  yield* runtime.httpService.useServers([server]);
  return runtime;
});

test('keeps the data of the services only when the same user signs in again', () =>
  Effect.gen(function* () {
    const runtime = yield* setUp;
    const { loggedUser, httpService, addressBook } = runtime;
    const next = (name: string) => Effect.andThen(httpService.signOut, signIn(runtime, as(name)));

    const { userId, ccId } = yield* next('ann');
    const contacts = addressBook.contactList(ccId as Id as AddressBookId);
    const first = yield* contacts;
    yield* loggedUser.update((user) => ({ ...user, user: userId })); // the main screen does this when it opens
    yield* next('Ann');
    expect(yield* contacts).toBe(first);
    yield* next('jana');
    expect(yield* contacts).not.toBe(first);
    expect(yield* loggedUser.get).not.toHaveProperty('user');
  }).pipe(Effect.scoped, Effect.runPromise));

test('deletes everything unsent on logging out', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const { comments, runtime, signOut } = ann.session;
      const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
      const [task] = (yield* ann.routing.task.queryTasks(undefined, { query, count: 1 })).result;
      yield* comments.saveDraft(task!.id, 'Half a comment');
      yield* Effect.flatMap(ann.messenger.openConversation(toMessengerTask(task!)!), ({ setInput }) =>
        setInput('Half an answer'),
      );
      yield* signOut;
      expect(yield* loadUnsentKinds(runtime)).toEqual(['comments', 'conversations']);
      yield* forgetUser(runtime);
      expect(findUnsentKinds(collectUnsentContent(yield* ann.startSession))).toEqual([]);
    }),
  ));

test('deletes picked and downloaded files on logging out, but not those that another user has yet to send', () =>
  Effect.gen(function* () {
    const runtime = yield* setUp;
    const [picked, waiting] = [
      `${Files.cacheDirectory}/${yield* getIdNow}`,
      `${Files.cacheDirectory}/${yield* getIdNow}`,
    ];
    const gone = [`${picked}/file`, `${picked}_logo`, `${Files.cacheDirectory}/task-attachments/a/report.pdf`];
    const left = [
      `${waiting}/file`,
      `${Files.cacheDirectory}/WebView/page`,
      `${Files.documentsDirectory}/avatars/eva.png`,
    ];
    const fromOldRelease = `${Files.documentsDirectory}/task-attachments/report.pdf`;
    for (const path of [...gone, fromOldRelease, ...left]) yield* Files.writeText(path, '');
    localStorage.setItem('writing/petr', JSON.stringify({ outgoingFiles: [{ uri: `file://${waiting}/file` }] }));
    yield* forgetUser(runtime);
    const isThere = (paths: readonly string[]) => Effect.forEach(paths, Files.exists);
    expect(yield* isThere([...gone, fromOldRelease])).toEqual([false, false, false, false]);
    expect(yield* isThere(left)).toEqual([true, true, true]);
  }).pipe(Effect.scoped, Effect.runPromise));

test('signs out again when the phone takes too long to prepare for the user', () =>
  Effect.gen(function* () {
    const runtime = yield* setUp;
    const login = vi.spyOn(StateManager, 'login').mockReturnValue(Effect.never);
    const signingIn = yield* Effect.forkChild(Effect.result(signIn(runtime, as('ann'))));
    yield* Effect.promise(() => vi.waitFor(() => expect(login).toHaveBeenCalled()));
    yield* TestClock.adjust('29 seconds');
    expect(yield* runtime.httpService.credentials).toBeDefined();
    yield* TestClock.adjust('1 second');
    expect(yield* Fiber.join(signingIn)).toEqual(Result.fail('SignInFailed'));
    expect(yield* runtime.httpService.credentials).toBeUndefined();
    expect(yield* Effect.flip(runtime.httpService.token({ verify: false }))).toBe('NoCredentials');
    login.mockRestore();
    yield* signIn(runtime, as('jana'));
  }).pipe(Effect.scoped, Effect.provide(TestClock.layer()), Effect.runPromise));

test('signs in when the credentials cannot be stored, and deletes those of the previous user', () =>
  Effect.gen(function* () {
    const runtime = yield* setUp;
    yield* CredentialStore.set(as('ann'));
    const generate = vi.spyOn(crypto.subtle, 'generateKey').mockRejectedValue(new Error('Not supported'));
    yield* signIn(runtime, as('jana'));
    generate.mockRestore();
    expect(yield* storedCredentials).toBeUndefined();
  }).pipe(Effect.scoped, Effect.runPromise));

test('signs in when the credential store never responds', () =>
  Effect.gen(function* () {
    const runtime = yield* setUp;
    yield* CredentialStore.set(as('ann'));
    for (const work of ['generateKey', 'decrypt'] as const) {
      vi.spyOn(crypto.subtle, work).mockReturnValue(new Promise<never>(() => {}));
    }
    const start = yield* Effect.forkChild(Effect.andThen(storedCredentials, signIn(runtime, as('ann'))));
    yield* Effect.promise(() => vi.waitFor(() => expect(crypto.subtle.decrypt).toHaveBeenCalled()));
    yield* TestClock.adjust('5 seconds');
    yield* Effect.promise(() => vi.waitFor(() => expect(crypto.subtle.generateKey).toHaveBeenCalled()));
    yield* TestClock.adjust('5 seconds');
    expect(yield* Fiber.join(start)).toHaveProperty('userId');
  }).pipe(
    Effect.ensuring(Effect.sync(() => vi.restoreAllMocks())),
    Effect.scoped,
    Effect.provide(TestClock.layer()),
    Effect.runPromise,
  ));
