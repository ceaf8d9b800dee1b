import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { HttpService } from '../../core/HttpService';
import { Effect } from '../../effect';
import type { FileId, UserId } from '../../messages/shared/Ids';
import { ExchangeFailure } from '../../platform/HttpExchange';
import { taskAttachment } from './DownloadFileRequest';
import { makeFileDownloadService } from './FileDownloadService';

const { runPromise } = Effect;
/** The contents of the files on the device and on the server, keyed by path, and the files that were opened. */
const { files, server, opened } = vi.hoisted(() => ({
  files: new Map<string, string>(),
  server: new Map<string, string>(),
  opened: [] as string[],
}));
vi.mock('../../platform/Files', () => ({
  documentsDirectory: '/documents',
  cacheDirectory: '/cache',
  exists: (path: string) => Effect.as(Effect.sleep(1), files.has(path)),
  makeDirectory: () => Effect.void,
  remove: (path: string) => Effect.sync(() => files.delete(path)),
  rename: (from: string, to: string) =>
    Effect.sync(() => {
      files.set(to, files.get(from)!);
      files.delete(from);
    }),
}));
vi.mock('../../platform/FileTransfer', () => ({
  download: ({ url, path, headers }: { url: string; path: string; headers: object }) =>
    Effect.suspend(() => {
      const content = server.get(url.replace('https://s1:443/', ''));
      if (content === 'lost') return Effect.fail(new ExchangeFailure('network', 'No connection to the server'));
      files.set(path, content ?? 'Not found');
      expect(headers).toContainEqual(['Authorization', 'srp6a token=t1']);
      return Effect.succeed({ status: content === undefined ? 404 : 200 });
    }),
}));
vi.mock('../../platform/Opening', () => ({
  openFile: (path: string, type: string) =>
    path.endsWith('.dwg')
      ? Effect.fail(new Error('No app can open this file'))
      : Effect.sync(() => opened.push(`${path} ${type}`)),
}));

const token = { server: { hostName: 's1', port: 443, secure: true }, text: 't1' };
const makeService = (getToken: Effect.Effect<unknown, string>) =>
  makeFileDownloadService({ credentials: Effect.void, token: () => getToken } as unknown as HttpService);
const service = makeService(Effect.succeed(token));
const attachment = (fileName: string, fileId = 'a') =>
  taskAttachment({ fileName, mimeType: 'application/pdf', size: 3, fileId: fileId as FileId });

beforeEach(() => {
  files.clear();
  server.clear();
  server.set('task/file/a/stream', 'report');
  opened.length = 0;
});
afterEach(() => vi.restoreAllMocks());

test('opens attachments under their own names, even if two names are equal, and later without a connection', async () => {
  server.set('task/file/b/stream', 'another report');
  await runPromise(service.open(attachment('report.pdf')));
  await runPromise(service.open(attachment('../../report.pdf', 'b')));
  await runPromise(makeService(Effect.fail('ServerUnavailable')).open(attachment('report.pdf')));
  const [first, second] = ['a', 'b'].map((fileId) => `/cache/task-attachments/${fileId}/report.pdf`);
  expect(opened).toEqual([first, second, first].map((path) => `${path} application/pdf`));
  expect([...files]).toEqual([
    [first, 'report'],
    [second, 'another report'],
  ]);
});

test('neither stores nor opens a file that the server does not find', async () => {
  await expect(runPromise(service.open(attachment('report.pdf', 'b')))).rejects.toThrow('Unexpected status: 404');
  expect([files.size, opened]).toEqual([0, []]);
});

test('reports that no app can open a file', async () => {
  expect(await runPromise(Effect.flip(service.open(attachment('plan.dwg'))))).toMatchObject({ reason: 'NoApp' });
});

test('reports a lost connection as such', async () => {
  server.set('task/file/c/stream', 'lost');
  expect(await runPromise(Effect.flip(service.open(attachment('report.pdf', 'c'))))).toMatchObject({
    reason: 'NotArrived',
  });
});

test('opens no attachment if the user is signed out', async () => {
  const signedOut = makeService(Effect.fail('NoCredentials'));
  const failure = await runPromise(Effect.flip(signedOut.open(attachment('report.pdf'))));
  expect(failure).toMatchObject({ reason: 'SignedOut' });
  expect(opened).toEqual([]);
});

test('downloads an inline image of an e-mail once, but an avatar every time', async () => {
  const image = service.cachedEmailAttachment('a' as FileId, '../logo@1', token);
  const avatar = service.downloadAvatar('eva' as UserId, token);
  for (const content of ['old', 'new']) {
    server.set('email/attachment/a', content).set('user/photo/eva', content);
    expect(await runPromise(image)).toBe('/cache/a_logo@1');
    await runPromise(avatar);
  }
  expect(files).toEqual(
    new Map([
      ['/cache/a_logo@1', 'old'],
      ['/documents/avatars/eva.png', 'new'],
    ]),
  );
});
