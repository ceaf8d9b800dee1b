import { type Type, taggedUnion, text } from '../../core/Codec';
import { CxId } from '../shared/Ids';

/** The address at which the service reaches a client for calls: `FireBase` on Android, `APNSource` on iOS. */
export const WebRTCMediaSource = taggedUnion('WebRTCMediaSource', {
  DesktopApplication: { connectionId: CxId },
  FireBase: { appId: text },
  APNSource: { appId: text },
});
export type WebRTCMediaSource = Type<typeof WebRTCMediaSource>;
