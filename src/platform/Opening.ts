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

/** Hands an address to the system. */
export const openUrl = (url: string): Effect.Effect<void, Error> =>
  Effect.flatMap(openableUrl(url), () => attempt(() => Linking.openURL(url)));

/** Shows a file in another app. */
export const openFile = (path: string, mimeType: string): Effect.Effect<void, Error> =>
  Effect.asVoid(attempt(() => (isAndroid ? viewer.actionViewIntent(path, mimeType) : ios.openDocument(path))));
