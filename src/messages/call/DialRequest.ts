import { array, family, optional, record, set, type Type } from '../../core/Codec';
import { HashTag } from '../shared/HashTag';
import { AddressBookId, ContactId, CustomerDeviceId, E164, SkillId, UserId } from '../shared/Ids';
import { WebRTCMediaSource } from './WebRTCMediaSource';

const E164NumberTarget = record('E164NumberTarget', { number: E164 });
const UserTarget = record('UserTarget', { userId: UserId });

/** Which of a contact's numbers, or which user linked to it, to call. */
export const DialContactTarget = family('DialContactTarget', { E164NumberTarget, UserTarget });
export type DialContactTarget = Type<typeof DialContactTarget>;

/** Whom to call. */
export const DialTarget = family('DialTarget', {
  DeviceTarget: { deviceId: CustomerDeviceId },
  ContactTarget: { abId: AddressBookId, contactId: ContactId, specificTarget: optional(DialContactTarget) },
  E164NumberTarget,
  UserTarget,
  FindContactTarget: { abId: AddressBookId, target: DialContactTarget, hashTags: array(HashTag) },
});
export type DialTarget = Type<typeof DialTarget>;

export const DialRequest = record('DialRequest', {
  target: DialTarget,
  /** The skills under which the service places the call. */
  skills: set(SkillId),
  hashTags: array(HashTag),
  mediaSource: optional(WebRTCMediaSource),
});
export type DialRequest = Type<typeof DialRequest>;
