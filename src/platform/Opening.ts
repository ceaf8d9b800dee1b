import { Linking } from 'react-native';
import ReactNativeBlobUtil from 'react-native-blob-util';
import { Effect } from '../effect';
import { attempt } from './attempt';
import { nativeModule } from './nativeModule';
import { checkOpenableUrl } from './openableUrl';
import { unknownMimeType } from './PickedFile';
import { isAndroid } from './Platform';

interface RNFileUtil {
  readonly actionViewIntent: (path: string, mimeType: string) => unknown;
}
const { android, ios } = ReactNativeBlobUtil;
const viewer: RNFileUtil = nativeModule('RNFileUtil') ?? {
  // Without a type, Android determines it from the file name. Hardly any app opens files of the unknown type.
  actionViewIntent: (path, mimeType) => android.actionViewIntent(path, mimeType === unknownMimeType ? null! : mimeType),
};

/** Replaces the system's error message, which quotes the address or file name. Customer data must not be logged. */
const openWithSafeError = (open: () => unknown): Effect.Effect<void, Error> =>
  Effect.mapError(Effect.asVoid(attempt(open)), () => new Error('The system cannot open this file or link'));

/** Opens a web, mail or phone address in the app that the system uses for it. */
export const openUrl = (url: string): Effect.Effect<void, Error> =>
  Effect.flatMap(checkOpenableUrl(url), () => openWithSafeError(() => Linking.openURL(url)));

/** How long a phone takes to show an opened file. Until then, the second tap of a double tap still reaches this app. */
const openingTime = '500 millis';

/**
 * Opens a file in another app on Android, and in a full-screen preview on iOS. Ends only when the file covers this app,
 * so that its link ignores the second tap of a double tap, which would open the file again.
 */
export const openFile = (path: string, mimeType: string): Effect.Effect<void, Error> =>
  Effect.andThen(
    openWithSafeError(() => (isAndroid ? viewer.actionViewIntent(path, mimeType) : ios.openDocument(path))),
    Effect.sleep(openingTime),
  );
