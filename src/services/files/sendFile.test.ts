import { expect, test } from 'vitest';
import { Effect } from '../../effect';
import type { FileId } from '../../messages/shared/Ids';
import { ExchangeFailure } from '../../platform/HttpExchange';
import { sendFile } from './sendFile';

const file = { fileName: 'my cat.png', type: 'image/png', uri: 'file:///cat', fileSize: 90 };
const server = { hostName: 'host', port: 443, secure: true };
const http = { token: () => Effect.succeed({ server, text: 'T' }) };
const fileId = '0f0e0d0c-0b0a-11f1-8000-000000000001' as FileId;
type Transfer = NonNullable<Parameters<typeof sendFile>[2]>;

const shown: number[] = [];
const showProgress = (percent: number) => Effect.sync(() => shown.push(percent));
const send = (transfer: Transfer, known?: { readonly fileId: FileId }) =>
  sendFile(http, { file, path: '/chat/file', showProgress, ...known }, transfer);

test('uploads a file with its name and type, and reports the progress', async () => {
  const sent = send(({ url, uri, headers, onProgress }) => {
    expect([url, uri]).toEqual(['https://host:443/chat/file', 'file:///cat']);
    expect(headers.slice(0, 3)).toEqual([
      ['Authorization', 'srp6a token=T'],
      ['Content-Disposition', 'attachment; filename="my cat.png"'],
      ['Content-Type', 'image/png'],
    ]);
    onProgress?.(0, 0);
    onProgress?.(45, 90);
    return Effect.succeed({ status: 200, text: `"${fileId}"` });
  });
  const stored = { fileName: 'my cat.png', mimeType: 'image/png', size: 90, fileId };
  expect(await Effect.runPromise(sent)).toEqual(stored);
  expect(shown).toEqual([0, 50]);
});

test('accepts a response without an id if the id of the file is already known', async () => {
  const sent = send(() => Effect.succeed({ status: 204, text: '' }), { fileId });
  expect(await Effect.runPromise(sent)).toMatchObject({ fileId });
});

test.each([
  ['a response that is not JSON', Effect.succeed({ status: 200, text: 'Stored' }), 'Broken'],
  ['an error status', Effect.succeed({ status: 403, text: `"${fileId}"` }), 'Forbidden'],
  ['a file that is too large', Effect.succeed({ status: 413, text: '' }), 'TooLarge'],
  [
    'a connection that is lost before any data is sent',
    Effect.fail(new ExchangeFailure('network', 'lost')),
    'NotArrived',
  ],
  ['a file that no longer exists on the device', Effect.fail(new ExchangeFailure('gone', 'gone')), 'FileGone'],
])('fails on %s', async (_, answer, reason) => {
  expect(await Effect.runPromise(Effect.flip(send(() => answer)))).toMatchObject({ reason });
});
