import { optional, record, type Type, taggedUnion, text } from '../../core/Codec';
import { idCodecOf } from '../../core/Id';
import { CxId, UserId } from '../shared/Ids';
import { CallLegId } from './CallLegId';
import { WebRTCMediaSource } from './WebRTCMediaSource';

/** Pushed when the media connection of a call leg is requested, answered or closed. */
export const WebRTCEvent = record('WebRTCEvent', {
  legId: CallLegId,
  userId: UserId,
  nodeId: idCodecOf('ClusterNode'),
  event: taggedUnion('WebRTCEventType', {
    RequestMedia: { source: optional(WebRTCMediaSource) },
    MediaAnswer: { sdp: text, connectionId: CxId },
    MediaClosed: { connectionId: CxId, rsn: optional(text) },
  }),
});
export type WebRTCEvent = Type<typeof WebRTCEvent>;
