import { int32, optional, record, type Type, taggedUnion, tuple } from '../../core/Codec';
import {
  AddressBookId,
  ContactId,
  CustomerConfigId,
  CustomerDeviceId,
  E164,
  UserId,
  VoiceApplicationId,
} from '../shared/Ids';

/** A public phone number, and the contact to whom it belongs. */
export const PublicNumber = record('PublicNumber', { e164: E164, contactId: ContactId, abId: AddressBookId });
export type PublicNumber = Type<typeof PublicNumber>;

const ContextType = taggedUnion('ContextType', {
  VoiceApplication: { appId: VoiceApplicationId, publicNumber: optional(PublicNumber) },
  User: {
    userId: UserId,
    deviceId: optional(CustomerDeviceId),
    contact: optional(tuple(AddressBookId, ContactId)),
  },
  Device: { deviceId: CustomerDeviceId },
});

/** A party inside the company, at the end of a call leg: a voice application, a user or a desk phone. */
export const CustomerCallLegContext = record('CustomerCallLegContext', {
  ccId: CustomerConfigId,
  partition: int32,
  tpe: ContextType,
});
export type CustomerCallLegContext = Type<typeof CustomerCallLegContext>;

/** The party at the end of a call leg: inside the company, or on the public telephone network. */
export const CallLegContext = taggedUnion('CallLegContext', {
  CustomerCallLegContext,
  PublicCallLegContext: { number: optional(PublicNumber) },
});
export type CallLegContext = Type<typeof CallLegContext>;
