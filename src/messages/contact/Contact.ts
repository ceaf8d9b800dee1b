import { array, bigInteger, map, optional, record, set, type Type, text, withDefault } from '../../core/Codec';
import { HashTag } from '../shared/HashTag';
import { ContactId, HashTagId, SkillId } from '../shared/Ids';
import { Language } from '../shared/Language';
import { ContactAddress } from './ContactAddress';
import { ContactEmail } from './ContactEmail';
import { ContactPhoneNumber } from './ContactPhoneNumber';
import { ContactType } from './ContactType';
import { DeactivateReason } from './DeactivateReason';

/** A contact's account ids on a chat bot's channels, keyed by channel id. */
export const AzureBotServicesGatewayChannels = record('AzureBotServicesGatewayChannels', { channels: map(text, text) });
export type AzureBotServicesGatewayChannels = Type<typeof AzureBotServicesGatewayChannels>;

/** An entry in a company's address book: a person, an organisation or an unknown caller or sender. */
export const Contact = record('Contact', {
  id: ContactId,
  tpe: ContactType,
  phoneNumbers: withDefault(array(ContactPhoneNumber), []),
  emails: withDefault(array(ContactEmail), []),
  address: optional(ContactAddress),
  /** For a group, its members. For a person, the groups that they belong to. */
  relation: set(ContactId),
  deactivated: optional(DeactivateReason),
  version: withDefault(bigInteger, 0n),
  skills: set(SkillId),
  hashTags: map(HashTagId, HashTag),
  /** The contacts that were merged into this one. */
  merged: set(ContactId),
  /** The customer's Facebook ids, keyed by the id of the company's Facebook page. */
  messenger: withDefault(map(text, text), new Map()),
  /** The customer's ids in Apple Business Chat, keyed by the company's business id. */
  businessChat: withDefault(map(text, text), new Map()),
  /** The customer's accounts on bot channels, keyed by the app id of the company's bot. */
  azureBotServices: withDefault(map(text, AzureBotServicesGatewayChannels), new Map()),
  language: optional(Language),
});
export type Contact = Type<typeof Contact>;
