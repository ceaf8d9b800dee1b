import { Linking } from 'react-native';
import ReactNativeBlobUtil from 'react-native-blob-util';
import { Effect } from '../effect';
import { attempt } from './attempt';
import { nativeModule } from './nativeModule';
import { openableUrl } from './openableUrl';
import { isAndroid } from './Platform';

interface RNFileUtil {
  readonly actionViewIntent: (path: string, mimeType: string) => unknown;
}
const { android, ios } = ReactNativeBlobUtil;
const viewer = nativeModule<RNFileUtil>('RNFileUtil') ?? android;

/** The system's own text quotes the address or the file's name, which belong to a customer: no log may hold them. */
const handOver = (open: () => unknown): Effect.Effect<void, Error> =>
  Effect.mapError(Effect.asVoid(attempt(open)), () => new Error('The system cannot open it'));

/** Hands an address to the system. */
export const openUrl = (url: string): Effect.Effect<void, Error> =>
  Effect.flatMap(openableUrl(url), () => handOver(() => Linking.openURL(url)));

/** Shows a file in another app. */
export const openFile = (path: string, mimeType: string): Effect.Effect<void, Error> =>
  handOver(() => (isAndroid ? viewer.actionViewIntent(path, mimeType) : ios.openDocument(path)));
