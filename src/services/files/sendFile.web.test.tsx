import { expect, test } from 'vitest';
import { openServer } from '../../../standin/client';
import { makeHttpService } from '../../core/HttpService';
import type { Id } from '../../core/Id';
import { Effect, Redacted } from '../../effect';
import * as Files from '../../platform/Files';
import { makeUploadTarget } from './makeUploadTarget';
import { sendFile } from './sendFile';

const { runPromise } = Effect;

test('uploads a file with special characters in its name, and reports the progress and the reason for a failure', async () => {
  const server = await openServer();
  const http = makeHttpService([server]);
  const password = Redacted.make('welcome');
  const ids = await runPromise(http.login('ann@example.com', password));
  await runPromise(http.rememberCredentials({ userName: 'ann@example.com', password, ...ids }));

  const file = { fileName: 'Žádost "1".txt', type: 'text/plain', uri: '/cache/note.txt', fileSize: 3_000_000 };
  await runPromise(Files.writeText(file.uri, 'x'.repeat(file.fileSize)));
  const shown: number[] = [];
  const showProgress = (percent: number) => Effect.sync(() => shown.push(percent));
  const uploadId = '0f0e0d0c-0b0a-11f1-8000-000000000001' as Id;
  const send = sendFile(http, { file, ...makeUploadTarget({ __tpe: 'TaskComment' }, uploadId), showProgress });

  expect(await runPromise(send)).toMatchObject({ fileName: file.fileName, size: 3_000_000 });
  expect(shown.at(-1)).toBe(100);
  for (const [fault, reason] of [
    [{ status: 500 }, 'Broken'],
    ['lost', 'Unanswered'],
  ] as const) {
    await server.simulateFault({ path: '/file-upload/', fault });
    expect(await runPromise(Effect.flip(send))).toMatchObject({ reason });
  }
  await server.kill();
});
