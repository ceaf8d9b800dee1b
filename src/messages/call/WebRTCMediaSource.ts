import { type Type, taggedUnion, text } from '../../core/Codec';
import { CxId } from '../shared/Ids';

/** The push address of a client, to which the service announces calls. `FireBase`: Android. `APNSource`: iOS. */
export const WebRTCMediaSource = taggedUnion('WebRTCMediaSource', {
  DesktopApplication: { connectionId: CxId },
  FireBase: { appId: text },
  APNSource: { appId: text },
});
export type WebRTCMediaSource = Type<typeof WebRTCMediaSource>;
