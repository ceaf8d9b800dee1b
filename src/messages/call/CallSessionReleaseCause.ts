import { optional, type Type, taggedUnion, text } from '../../core/Codec';
import { SipResponseStatus } from './SipResponseStatus';

/** Why a call ended without being answered. */
export const CallSessionReleaseCause = taggedUnion('CallSessionReleaseCause', {
  Busy: {},
  NotFound: { detail: optional(text) },
  Failure: { rsn: SipResponseStatus, descr: optional(text) },
});
export type CallSessionReleaseCause = Type<typeof CallSessionReleaseCause>;
