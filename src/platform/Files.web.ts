import { Effect } from '../effect';
import { attempt } from './attempt';
import { runTransaction } from './database';

// Files are blobs in IndexedDB, stored by path. A folder exists if it was created or contains a file.

export const documentsDirectory = '/documents';
export const cacheDirectory = '/cache';

// The range of all paths inside a folder: "0" is the character after "/".
const getFolderRange = (path: string) => IDBKeyRange.bound(`${path}/`, `${path}0`, false, true);

export const exists = (path: string) =>
  attempt(() =>
    runTransaction('files', 'readonly', (files) => {
      const found = [files.count(path), files.count(getFolderRange(path))];
      return () => found.some(({ result }) => result > 0);
    }),
  );

/** Returns the names of the files and folders in a folder, or none if it does not exist. */
export const list = (path: string): Effect.Effect<readonly string[], Error> =>
  attempt(() =>
    runTransaction('files', 'readonly', (files) => {
      const paths = files.getAllKeys(getFolderRange(path));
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

/** A file in a browser that cannot store blobs. */
interface StoredBytes {
  readonly bytes: ArrayBuffer;
  readonly type: string;
}
const storeFile = (path: string, content: Blob | StoredBytes | 'folder') =>
  attempt(() =>
    runTransaction('files', 'readwrite', (files) => {
      files.put(content, path);
      return () => {};
    }),
  );
export const makeDirectory = (path: string) => storeFile(path, 'folder');
/**
 * Stores a file. If the browser refuses blobs, as Safari does in private windows, stores the bytes instead. If the
 * storage is full, fails without reading the bytes, since a large file could fill the memory too.
 */
export const writeBlob = (path: string, content: Blob) =>
  Effect.catchIf(
    storeFile(path, content),
    ({ name }) => name !== 'QuotaExceededError',
    () =>
      Effect.flatMap(
        attempt(() => content.arrayBuffer()),
        (bytes) => storeFile(path, { bytes, type: content.type }),
      ),
  );
export const writeText = (path: string, text: string) => writeBlob(path, new Blob([text]));

/** Removes a file, or a folder with its content. Does nothing if there is none. */
export const remove = (path: string) =>
  attempt(() =>
    runTransaction('files', 'readwrite', (files) => {
      files.delete(path);
      files.delete(getFolderRange(path));
      return () => {};
    }),
  );

export const removePickedCopy = remove;

const readStored = (path: string) =>
  attempt(() =>
    runTransaction('files', 'readonly', (files) => {
      const file = files.get<Blob | StoredBytes | 'folder'>(path);
      return () => {
        if (typeof file.result === 'object') return file.result;
        throw new Error('File not found');
      };
    }),
  );
export const readBlob = (path: string): Effect.Effect<Blob, Error> =>
  Effect.map(readStored(path), (file) => (file instanceof Blob ? file : new Blob([file.bytes], { type: file.type })));
export const readText = (path: string) => Effect.flatMap(readBlob(path), (file) => attempt(() => file.text()));

/** Moves a file, replacing any file at the new path. */
export const rename = (from: string, to: string) =>
  Effect.flatMap(readStored(from), (content) =>
    attempt(() =>
      runTransaction('files', 'readwrite', (files) => {
        files.delete(from);
        files.put(content, to);
        return () => {};
      }),
    ),
  );

/** Returns a stored image as a data URL, because files in the database have no URL of their own. */
export const readAsDataUrl = (path: string): Effect.Effect<string, Error> =>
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

/** The URL of a file for an image view, or an empty string if the file cannot be read. */
export const getImageUrl = (path: string): Effect.Effect<string> => Effect.orElseSucceed(readAsDataUrl(path), () => '');

export const makeUploadBody = readBlob;
