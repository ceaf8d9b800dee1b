import { expect, test } from 'vitest';
import { Effect } from '../../effect';
import type { FileUploadIndicator } from '../../session/FileUploadIndicator';
import { uploadFile } from './uploadFile';

const file = { fileName: 'my cat.png', type: 'image/png', uri: 'file:///cat', fileSize: 90 };
const server = { hostName: 'host', port: 443, secure: true };
const http = { token: () => Effect.succeed({ server, text: 'T' }) };
type Transfer = NonNullable<Parameters<typeof uploadFile>[2]>;

const upload = async (transfer: Transfer, current?: FileUploadIndicator) => {
  const told: unknown[] = [];
  const tell = (what: unknown) => Effect.sync(() => told.push(what));
  const sending = uploadFile(http, { file, path: '/chat/file', current, show: tell, finish: tell }, transfer);
  const failure = await Effect.runPromise(Effect.match(sending, { onSuccess: () => [], onFailure: (one) => [one] }));
  return [...told, ...failure];
};
const progress = (sentBytes: number) => ({ fileName: 'my cat.png', totalBytes: 90, sentBytes });

test('a file is posted with its name and type, and the chat sees the progress, the answer and the end', async () => {
  const told = await upload(({ url, uri, headers, onProgress }) => {
    expect([url, uri]).toEqual(['https://host:443/chat/file', 'file:///cat']);
    expect(headers).toEqual([
      ['Authorization', 'srp6a token=T'],
      ['Content-Disposition', 'attachment; filename="my cat.png"'],
      ['Content-Type', 'image/png'],
    ]);
    onProgress?.(45, 90);
    return Effect.succeed({ status: 200, text: '"id"' });
  });
  expect(told).toEqual([progress(0), progress(45), 'id', undefined]);
});

test.each([
  ['an answer that is no JSON', Effect.succeed({ status: 200, text: 'Stored' }), 'Broken'],
  ['an error status', Effect.succeed({ status: 403, text: '"id"' }), 'Forbidden'],
  ['a lost connection', Effect.fail(new Error('gone') as never), 'Unanswered'],
])('%s is a failure, and the next upload can start', async (_, answer, reason) => {
  expect(await upload(() => answer)).toEqual([progress(0), undefined, expect.objectContaining({ reason })]);
});

test('a second upload does not start while one runs', async () => {
  expect(await upload(() => Effect.die('sent'), progress(3))).toEqual([]);
});
