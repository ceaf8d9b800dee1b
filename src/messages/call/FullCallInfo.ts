import { array, boolean, int32, optional, record, set, type Type, text, tuple, withDefault } from '../../core/Codec';
import { SkillInfo } from '../config/SkillInfo';
import { HashTag } from '../shared/HashTag';
import { AddressBookId, CallSessionId, ContactId, E164, UserId } from '../shared/Ids';

/** The state of a call as the phone reports it. `ringing`, `connected` and `held` are durations in seconds. */
export const FullCallInfo = record('FullCallInfo', {
  sessionId: CallSessionId,
  outgoing: boolean,
  otherParty: optional(tuple(boolean, text)),
  otherPartyName: optional(text),
  otherPartyNumber: optional(E164),
  otherPartyContactId: optional(tuple(AddressBookId, ContactId)),
  otherPartyUserId: optional(UserId),
  transferredTo: optional(text),
  transferredFrom: optional(text),
  transferredToSession: optional(CallSessionId),
  transferredFromSession: optional(CallSessionId),
  ringing: int32,
  released: boolean,
  /** Time since the call was connected; absent before that. */
  connected: optional(int32),
  /** Time since the call was put on hold; absent if it is not on hold. */
  held: optional(int32),
  skills: set(SkillInfo),
  hashTags: withDefault(array(tuple(text, HashTag)), []),
});
export type FullCallInfo = Type<typeof FullCallInfo>;
