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

/** A number of the public telephone network, and the contact that it belongs to. */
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

/** A call leg that ends at one of the company's voice applications, users or desk phones. */
export const CustomerCallLegContext = record('CustomerCallLegContext', {
  ccId: CustomerConfigId,
  partition: int32,
  tpe: ContextType,
});
export type CustomerCallLegContext = Type<typeof CustomerCallLegContext>;

/** What a call leg ends at: something within the company, or a public phone number. */
export const CallLegContext = taggedUnion('CallLegContext', {
  CustomerCallLegContext,
  PublicCallLegContext: { number: optional(PublicNumber) },
});
export type CallLegContext = Type<typeof CallLegContext>;
