import { Effect } from '../effect';
import { attempt } from './attempt';
import { transact } from './database';

// A file is a blob under its path. A folder is there once it was made or holds a file.

export const documentsDirectory = '/documents';
export const cacheDirectory = '/cache';

const inside = (path: string) => IDBKeyRange.bound(`${path}/`, `${path}0`, false, true); // "0" follows "/"

export const exists = (path: string) =>
  attempt(() =>
    transact('files', 'readonly', (files) => {
      const found = [files.count(path), files.count(inside(path))];
      return () => found.some(({ result }) => result > 0);
    }),
  );

/** The names in a folder; none when there is no such folder. */
export const list = (path: string): Effect.Effect<readonly string[], Error> =>
  attempt(() =>
    transact('files', 'readonly', (files) => {
      const paths = files.getAllKeys(inside(path));
      return () => [
        ...new Set(
          paths.result.map(
            (key) =>
              String(key)
                .slice(path.length + 1)
                .split('/')[0]!,
          ),
        ),
      ];
    }),
  );

/** A file where the browser stores no blobs. */
interface Bytes {
  readonly bytes: ArrayBuffer;
  readonly type: string;
}
const put = (path: string, content: Blob | Bytes | 'folder') =>
  attempt(() =>
    transact('files', 'readwrite', (files) => {
      files.put(content, path);
      return () => {};
    }),
  );
export const makeDirectory = (path: string) => put(path, 'folder');
/** Safari refuses blobs in private windows. What is only too large would fill the memory, too. */
export const writeBlob = (path: string, content: Blob) =>
  Effect.catchIf(
    put(path, content),
    ({ name }) => name !== 'QuotaExceededError',
    () =>
      Effect.flatMap(
        attempt(() => content.arrayBuffer()),
        (bytes) => put(path, { bytes, type: content.type }),
      ),
  );
export const writeText = (path: string, text: string) => writeBlob(path, new Blob([text]));

/** Removes a file, or a folder with all that is in it, if it is there. */
export const remove = (path: string) =>
  attempt(() =>
    transact('files', 'readwrite', (files) => {
      files.delete(path);
      files.delete(inside(path));
      return () => {};
    }),
  );

/** Removes the copy that was made of a picked file. */
export const removeCopy = remove;

const read = (path: string) =>
  attempt(() =>
    transact('files', 'readonly', (files) => {
      const file = files.get<Blob | Bytes | 'folder'>(path);
      return () => {
        if (typeof file.result === 'object') return file.result;
        throw new Error('There is no such file');
      };
    }),
  );
export const readBlob = (path: string): Effect.Effect<Blob, Error> =>
  Effect.map(read(path), (file) => (file instanceof Blob ? file : new Blob([file.bytes], { type: file.type })));
export const readText = (path: string) => Effect.flatMap(readBlob(path), (file) => attempt(() => file.text()));

/** Gives a file another path and replaces what is there. */
export const rename = (from: string, to: string) =>
  Effect.flatMap(read(from), (content) =>
    attempt(() =>
      transact('files', 'readwrite', (files) => {
        files.delete(from);
        files.put(content, to);
        return () => {};
      }),
    ),
  );

/** A stored picture as an address that holds it whole: web views open no files. */
export const dataAddress = (path: string): Effect.Effect<string, Error> =>
  Effect.flatMap(readBlob(path), (file) =>
    attempt(
      () =>
        new Promise<string>((resolve, reject) => {
          const reader = new FileReader();
          reader.onload = () => resolve(String(reader.result));
          reader.onerror = () => reject(reader.error);
          reader.readAsDataURL(file);
        }),
    ),
  );

/** The address under which an image view shows a file; empty when there is no such file. */
export const imageAddress = (path: string): Effect.Effect<string> => Effect.orElseSucceed(dataAddress(path), () => '');

/** A picked file as the body of a request. */
export const uploadBody = readBlob;
