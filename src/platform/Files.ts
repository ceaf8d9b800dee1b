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
    if (!(await fs.exists(path))) await fs.mkdir(path);
  });

const unlink = async (path: string) => {
  if (await fs.exists(path)) await fs.unlink(path);
};
/** Removes a file, or a folder with all that is in it, if it is there. */
export const remove = (path: string) => attempt(() => unlink(path));

/** Gives a file another path and replaces what is there. */
export const rename = (from: string, to: string) =>
  attempt(async () => {
    if (!(await fs.exists(from))) throw new Error('There is no such file');
    await unlink(to); // iOS does not replace by itself
    await fs.mv(from, to);
  });

/** The address under which an image view shows a file. */
export const imageAddress = (path: string) =>
  Effect.succeed(`file://${path.split('/').map(encodeURIComponent).join('/')}`);

/** A stored picture as an address that holds it whole: web views open no files. */
export const dataAddress = (path: string): Effect.Effect<string, Error> =>
  attempt(async () => `data:image/*;base64,${await fs.readFile(path, 'base64')}`);

/** A picked file as the body of a request. iOS would wait for ever for a file that is gone. */
export const uploadBody = (uri: string) =>
  attempt(async () => {
    if (!(await fs.exists(decodeURIComponent(uri.replace('file://', ''))))) throw new Error('The file is gone');
    return { uri };
  });
