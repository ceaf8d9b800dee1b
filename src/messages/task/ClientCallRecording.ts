import { boolean, duration, instant, optional, record, type Type } from '../../core/Codec';
import { idCodecOf } from '../../core/Id';

export const CallRecordingId = idCodecOf('CallRecording');
export type CallRecordingId = Type<typeof CallRecordingId>;

export const ClientCallRecording = record('ClientCallRecording', {
  id: CallRecordingId,
  from: instant,
  duration,
  vm: boolean,
  available: boolean,
  ttl: optional(instant),
});
export type ClientCallRecording = Type<typeof ClientCallRecording>;
