import ReactNativeBlobUtil from 'react-native-blob-util';
import { Effect } from '../effect';
import { attempt } from './attempt';

const { fs } = ReactNativeBlobUtil;

export const documentsDirectory = fs.dirs.DocumentDir;
export const cacheDirectory = fs.dirs.CacheDir;

export const exists = (path: string) => attempt(() => fs.exists(path));

/** Returns the names of the files and folders in a folder, or none if it does not exist. */
export const list = (path: string): Effect.Effect<readonly string[], Error> =>
  attempt(async () => ((await fs.exists(path)) ? fs.ls(path) : []));

export const makeDirectory = (path: string) =>
  attempt(async () => {
    try {
      await fs.mkdir(path);
    } catch (reason) {
      if (!(await fs.exists(path))) throw reason; // a parallel call may have created the folder
    }
  });

const unlink = async (path: string) => {
  if (await fs.exists(path)) await fs.unlink(path);
};
/** Removes a file, or a folder with its content. Does nothing if there is none. */
export const remove = (path: string) => attempt(() => unlink(path));

/** Corrects the URI of a picked file. On iOS, each app update renames a parent folder of the cache directory. */
const correctUri = (uri: string) => {
  const name = cacheDirectory.replace(/.*\//, '');
  return uri.replace(new RegExp(`^file://.*/${name}/`), `file://${encodeURI(cacheDirectory)}/`);
};
const toPath = (uri: string) => decodeURIComponent(correctUri(uri).replace('file://', ''));
/** Removes the app's copy of a picked file. A file outside the cache directory belongs to the user and is kept. */
export const removePickedCopy = (uri: string) =>
  attempt(async () => {
    const path = toPath(uri);
    if (path.startsWith(`${cacheDirectory}/`)) await unlink(path);
  });

/** Counts how often `rename` has moved a file to each path since the app started. */
const fileVersions = new Map<string, number>();

/** Moves a file, replacing any file at the new path. */
export const rename = (from: string, to: string) =>
  attempt(async () => {
    if (!(await fs.exists(from))) throw new Error('File not found');
    await unlink(to); // iOS does not replace existing files
    await fs.mv(from, to);
    fileVersions.set(to, (fileVersions.get(to) ?? 0) + 1);
  });

/** The URL of a file for an image view. Contains a version number, since phones cache images by URL. */
export const getImageUrl = (path: string) =>
  Effect.sync(() => `file://${path.split('/').map(encodeURIComponent).join('/')}?${fileVersions.get(path) ?? 0}`);

/** Returns a stored image as a data URL, because web views cannot open files. */
export const readAsDataUrl = (path: string): Effect.Effect<string, Error> =>
  attempt(async () => `data:image/*;base64,${await fs.readFile(path, 'base64')}`);

/** Returns the body for uploading a picked file. Fails if the file is gone, because its upload would hang on iOS. */
export const makeUploadBody = (uri: string) =>
  attempt(async () => {
    if (!(await fs.exists(toPath(uri)))) throw new Error('The file no longer exists');
    return { uri: correctUri(uri) };
  });
