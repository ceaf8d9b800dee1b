import { family, optional, type Type, text } from '../../core/Codec';
import { SipResponseStatus } from './SipResponseStatus';

/** Why a call ended without being answered. */
export const CallSessionReleaseCause = family('CallSessionReleaseCause', {
  Busy: {},
  NotFound: { detail: optional(text) },
  Failure: { rsn: SipResponseStatus, descr: optional(text) },
});
export type CallSessionReleaseCause = Type<typeof CallSessionReleaseCause>;
