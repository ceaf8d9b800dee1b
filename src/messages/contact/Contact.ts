import { array, bigInteger, map, optional, record, set, type Type, text, withDefault } from '../../core/Codec';
import { HashTag } from '../shared/HashTag';
import { ContactId, HashTagId, SkillId } from '../shared/Ids';
import { Language } from '../shared/Language';
import { ContactAddress } from './ContactAddress';
import { ContactEmail } from './ContactEmail';
import { ContactPhoneNumber } from './ContactPhoneNumber';
import { ContactType } from './ContactType';
import { DeactivateReason } from './DeactivateReason';

/** The accounts of a contact by the id of the bot's channel. */
export const AzureBotServicesGatewayChannels = record('AzureBotServicesGatewayChannels', { channels: map(text, text) });
export type AzureBotServicesGatewayChannels = Type<typeof AzureBotServicesGatewayChannels>;

/** An entry of a company's address book. */
export const Contact = record('Contact', {
  id: ContactId,
  tpe: ContactType,
  phoneNumbers: withDefault(array(ContactPhoneNumber), []),
  emails: withDefault(array(ContactEmail), []),
  address: optional(ContactAddress),
  /** The members of a group, the groups of a person. */
  relation: set(ContactId),
  deactivated: optional(DeactivateReason),
  version: withDefault(bigInteger, 0n),
  skills: set(SkillId),
  hashTags: map(HashTagId, HashTag),
  /** The contacts that became part of this one. */
  merged: set(ContactId),
  /** Ids of the customer by the id of the company's Facebook page. */
  messenger: withDefault(map(text, text), new Map()),
  /** Ids of the customer by the id of the company's business chat. */
  businessChat: withDefault(map(text, text), new Map()),
  /** Accounts of the customer by the app id of the company's bot. */
  azureBotServices: withDefault(map(text, AzureBotServicesGatewayChannels), new Map()),
  language: optional(Language),
});
export type Contact = Type<typeof Contact>;
