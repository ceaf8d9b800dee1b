import { array, optional, record, set, type Type, taggedUnion } from '../../core/Codec';
import { HashTag } from '../shared/HashTag';
import { AddressBookId, ContactId, CustomerDeviceId, E164, SkillId, UserId } from '../shared/Ids';
import { WebRTCMediaSource } from './WebRTCMediaSource';

const E164NumberTarget = record('E164NumberTarget', { number: E164 });
const UserTarget = record('UserTarget', { userId: UserId });

/** How to call a contact: by phone number, or as a user of the service. */
export const DialContactTarget = taggedUnion('DialContactTarget', { E164NumberTarget, UserTarget });
export type DialContactTarget = Type<typeof DialContactTarget>;

/** The party to call. */
export const DialTarget = taggedUnion('DialTarget', {
  DeviceTarget: { deviceId: CustomerDeviceId },
  ContactTarget: { abId: AddressBookId, contactId: ContactId, specificTarget: optional(DialContactTarget) },
  E164NumberTarget,
  UserTarget,
  FindContactTarget: { abId: AddressBookId, target: DialContactTarget, hashTags: array(HashTag) },
});
export type DialTarget = Type<typeof DialTarget>;

export const DialRequest = record('DialRequest', {
  target: DialTarget,
  skills: set(SkillId),
  hashTags: array(HashTag),
  mediaSource: optional(WebRTCMediaSource),
});
export type DialRequest = Type<typeof DialRequest>;
