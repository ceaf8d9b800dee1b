import ReactNativeBlobUtil from 'react-native-blob-util';
import { Effect } from '../effect';
import { attempt } from './attempt';

const { fs } = ReactNativeBlobUtil;

export const documentsDirectory = fs.dirs.DocumentDir;
export const cacheDirectory = fs.dirs.CacheDir;

export const exists = (path: string) => attempt(() => fs.exists(path));

/** The names in a folder; none when there is no such folder. */
export const list = (path: string): Effect.Effect<readonly string[], Error> =>
  attempt(async () => ((await fs.exists(path)) ? fs.ls(path) : []));

export const makeDirectory = (path: string) =>
  attempt(async () => {
    try {
      await fs.mkdir(path);
    } catch (reason) {
      if (!(await fs.exists(path))) throw reason; // else it was there, or somebody has just made it
    }
  });

const unlink = async (path: string) => {
  if (await fs.exists(path)) await fs.unlink(path);
};
/** Removes a file, or a folder with all that is in it, if it is there. */
export const remove = (path: string) => attempt(() => unlink(path));

/** Where a picked file lies now: with each update of the app, iOS gives a folder above its caches another name. */
const currentUri = (uri: string) => {
  const name = cacheDirectory.replace(/.*\//, '');
  return uri.replace(new RegExp(`^file://.*/${name}/`), `file://${encodeURI(cacheDirectory)}/`);
};
const pathOf = (uri: string) => decodeURIComponent(currentUri(uri).replace('file://', ''));
/** Removes the copy that was made of a picked file. One that lies elsewhere is the user's own, and stays. */
export const removeCopy = (uri: string) =>
  attempt(async () => {
    const path = pathOf(uri);
    if (path.startsWith(`${cacheDirectory}/`)) await unlink(path);
  });

/** How often a file was stored anew since the app began. */
const versions = new Map<string, number>();

/** Gives a file another path and replaces what is there. */
export const rename = (from: string, to: string) =>
  attempt(async () => {
    if (!(await fs.exists(from))) throw new Error('There is no such file');
    await unlink(to); // iOS does not replace by itself
    await fs.mv(from, to);
    versions.set(to, (versions.get(to) ?? 0) + 1);
  });

/** The address under which an image view shows a file. Phones keep pictures by their addresses, so a new one has its own. */
export const imageAddress = (path: string) =>
  Effect.sync(() => `file://${path.split('/').map(encodeURIComponent).join('/')}?${versions.get(path) ?? 0}`);

/** A stored picture as an address that holds it whole: web views open no files. */
export const dataAddress = (path: string): Effect.Effect<string, Error> =>
  attempt(async () => `data:image/*;base64,${await fs.readFile(path, 'base64')}`);

/** A picked file as the body of a request. iOS would wait for ever for a file that is gone. */
export const uploadBody = (uri: string) =>
  attempt(async () => {
    if (!(await fs.exists(pathOf(uri)))) throw new Error('The file is gone');
    return { uri: currentUri(uri) };
  });
