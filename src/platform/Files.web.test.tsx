import { expect, test, vi } from 'vitest';
import { Effect } from '../effect';
import { pickDocument } from './DocumentPicker';
import * as Files from './Files';
import * as FileTransfer from './FileTransfer';

const run = Effect.runPromise;
const folder = `${Files.documentsDirectory}/notes`;

/** Makes the database refuse blobs, as Safari does in private windows. */
const refuseBlobs = () => {
  const { put } = IDBObjectStore.prototype;
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, value, key) {
    const request = put.call(this, value, key);
    if (value instanceof Blob) this.transaction.abort();
    return request;
  });
};

test.for([
  ['', () => {}],
  [' if the browser refuses blobs', refuseBlobs],
] as const)('keeps files after a restart of the app%s', async ([, prepare], { onTestFinished }) => {
  onTestFinished(() => void vi.restoreAllMocks());
  prepare();
  await run(Files.writeText(`${folder}/a.txt`, 'first'));
  await run(Files.writeText(`${folder}/deep/b.txt`, 'second'));
  await run(Files.rename(`${folder}/deep/b.txt`, `${folder}/a.txt`));
  vi.resetModules();
  const restarted = await import('./Files');
  expect(await run(restarted.list(folder))).toEqual(['a.txt']);
  expect(await run(restarted.readText(`${folder}/a.txt`))).toBe('second');

  await run(Files.writeText(`${folder}.old`, 'kept'));
  await run(Files.remove(folder));
  expect(await run(Files.exists(folder))).toBe(false);
  expect(await run(Files.exists(`${folder}.old`))).toBe(true);
  expect((await run(Effect.flip(Files.readText(`${folder}/a.txt`)))).message).toBe('File not found');
});

test('does not read a file into memory if storage is full', async ({ onTestFinished }) => {
  onTestFinished(() => void vi.restoreAllMocks());
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('No space left', 'QuotaExceededError');
  });
  const read = vi.spyOn(Blob.prototype, 'arrayBuffer');
  await expect(run(Files.writeText(`${folder}/a.txt`, 'first'))).rejects.toThrow('No space left');
  expect(read).not.toHaveBeenCalled();
});

test('uploads a picked file unchanged, and shows a downloaded image', async () => {
  const png = Uint8Array.from(
    atob('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='),
    (byte) => byte.charCodeAt(0),
  );
  const picking = run(pickDocument);
  const input = await vi.waitUntil(() => document.querySelector<HTMLInputElement>('input[type=file]'));
  const chosen = new DataTransfer();
  chosen.items.add(new File([png], 'dot.png', { type: 'image/png' }));
  input.files = chosen.files;
  input.dispatchEvent(new Event('change'));
  const file = (await picking)!;
  expect(file).toMatchObject({ fileName: 'dot.png', type: 'image/png', fileSize: png.length });

  const send = vi.spyOn(XMLHttpRequest.prototype, 'send');
  await run(FileTransfer.upload({ url: '/', headers: [['Content-Type', file.type]], uri: file.uri }));
  const url = URL.createObjectURL(send.mock.lastCall?.[0] as Blob);
  send.mockRestore();

  const path = `${Files.cacheDirectory}/copy.png`;
  expect(await run(FileTransfer.download({ url, headers: [], path }))).toEqual({ status: 200 });
  const image = new Image();
  image.src = await run(Files.getImageUrl(path));
  await image.decode();
  expect(image.naturalWidth).toBe(1);
});

test('reports the progress of an upload', async () => {
  const onProgress = vi.fn();
  const uri = `${folder}/long.txt`;
  await run(Files.writeText(uri, 'x'.repeat(100_000)));
  await run(FileTransfer.upload({ url: '/', headers: [], uri, onProgress }));
  expect(onProgress).toHaveBeenLastCalledWith(100_000, 100_000);
});
