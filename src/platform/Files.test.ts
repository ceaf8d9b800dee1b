import { expect, test, vi } from 'vitest';
import { Effect } from '../effect';
import { getImageUrl, makeDirectory, makeUploadBody, removePickedCopy, rename } from './Files.ts';

const { paths } = vi.hoisted(() => ({ paths: new Set<string>() }));
vi.mock('react-native-blob-util', () => {
  const fs = {
    dirs: { CacheDir: '/app/cache', DocumentDir: '/app/documents' },
    exists: async (path: string) => paths.has(path),
    mv: async (from: string, to: string) => paths.delete(from) && paths.add(to),
    mkdir: async (path: string) =>
      paths.has(path) ? Promise.reject(new Error('The directory already exists')) : paths.add(path),
    unlink: async (path: string) => paths.delete(path),
  };
  return { default: { fs } };
});

const id = '0b5d7f60-00a5-11f2-880a-7d6df6b71a94';

test('removes only copies of picked files, not the originals', async () => {
  const copy = `/app/cache/${id.toUpperCase()}/my file`;
  const others = ['/sdcard/Download/my file', 'content://media/7', '/app/cache/WebView'];
  for (const path of [copy, ...others]) paths.add(path);
  for (const uri of [`file://${encodeURI(copy)}`, 'file:///sdcard/Download/my%20file', 'content://media/7']) {
    await Effect.runPromise(removePickedCopy(uri));
  }
  expect([...paths]).toEqual(others);
});

test('does not fail if a parallel download has just made the same folder', async () => {
  const folder = makeDirectory('/app/documents/avatars');
  await Promise.all([folder, folder].map((made) => Effect.runPromise(made)));
  expect(paths).toContain('/app/documents/avatars');
});

test('finds the file of a pending upload after an app update has moved the cache directory', async () => {
  const [before, now] = ['old app', 'app'].map((app) => `file:///${encodeURI(app)}/cache/${id}/my%20file`);
  paths.add(`/app/cache/${id}/my file`);
  expect(await Effect.runPromise(makeUploadBody(before!))).toEqual({ uri: now });
  await Effect.runPromise(removePickedCopy(before!));
  await expect(Effect.runPromise(makeUploadBody(now!))).rejects.toThrow('The file no longer exists');
});

test('returns a new URL with the same path when an image is replaced', async () => {
  const [downloaded, picture] = ['/app/cache/new', '/app/documents/avatars/ann.png'];
  const store = async () => {
    paths.add(downloaded);
    await Effect.runPromise(rename(downloaded, picture));
    return new URL(Effect.runSync(getImageUrl(picture)));
  };
  const [before, now] = [await store(), await store()];
  expect(now.href).not.toBe(before.href);
  expect([before.pathname, now.pathname]).toEqual([picture, picture]);
});
