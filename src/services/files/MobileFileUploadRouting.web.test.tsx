import { expect, test, vi } from 'vitest';
import { openServer } from '../../../standin/client';
import { makeHttpService } from '../../core/HttpService';
import type { Id } from '../../core/Id';
import { follow } from '../../core/SourceRef';
import { Effect, Redacted } from '../../effect';
import * as Files from '../../platform/Files';
import { makeFileUploadRouting } from './MobileFileUploadRouting';
import type { UploadProgress } from './UploadProgress';

const { runPromise, runFork } = Effect;
const uploadId = '0f0e0d0c-0b0a-11f1-8000-000000000001' as Id;

const setUp = async (size: number) => {
  const server = await openServer();
  const http = makeHttpService([server]);
  const password = Redacted.make('welcome');
  const ids = await runPromise(http.login('ann@example.com', password));
  await runPromise(http.rememberCredentials({ userName: 'ann@example.com', password, ...ids }));
  await runPromise(Files.writeText('/cache/note.txt', 'x'.repeat(size)));
  const file = { fileName: 'Žádost "1".txt', type: 'text/plain', uri: '/cache/note.txt', fileSize: size };
  const start = Effect.map(makeFileUploadRouting(http).upload(uploadId, file, { __tpe: 'TaskComment' }), (upload) => {
    const seen: UploadProgress[] = [];
    runFork(follow(upload.progress, (progress) => Effect.sync(() => seen.push(progress))));
    return { ...upload, seen };
  });
  return { server, start };
};

test('a file with an odd name reaches the server, and its progress is told', async () => {
  const { server, start } = await setUp(3_000_000);
  const { seen } = await runPromise(start);
  await vi.waitFor(() => expect(seen.at(-1)).toMatchObject({ __tpe: 'Done', file: { size: 3_000_000 } }));
  expect(seen[0]).toEqual({ __tpe: 'Uploading', percent: 0 });
  await server.kill();
});

test('an upload that is cancelled half way shows no progress any more, only its end', async () => {
  const { server, start } = await setUp(3_000_000);
  const { seen, cancel } = await runPromise(start);
  await runPromise(cancel);
  await runPromise(cancel);
  await vi.waitFor(() => expect(seen.at(-1)?.__tpe).toBe('Done'));
  expect(seen.map(({ __tpe }) => __tpe)).toEqual(['Uploading', 'Cancelled', 'Done']);
  await server.kill();
});

test('a refused or lost upload has failed', async () => {
  const { server, start } = await setUp(10);
  for (const [fault, reason] of [
    [{ status: 500 }, 'Broken'],
    ['lost', 'Unanswered'],
  ] as const) {
    await server.fault({ path: '/file-upload/', fault });
    const { seen } = await runPromise(start);
    await vi.waitFor(() => expect(seen.at(-1)).toMatchObject({ __tpe: 'Failed', reason }));
  }
  await server.kill();
});
