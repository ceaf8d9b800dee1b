import { array, map, optional, set, type Type, taggedUnion, withDefault } from '../../core/Codec';
import { Contact } from '../contact/Contact';
import { ContactAddress } from '../contact/ContactAddress';
import { ContactEmail } from '../contact/ContactEmail';
import { ContactPhoneNumber } from '../contact/ContactPhoneNumber';
import { ContactType } from '../contact/ContactType';
import { DeactivateReason } from '../contact/DeactivateReason';
import { HashTag } from '../shared/HashTag';
import { ContactId, HashTagId, SkillId } from '../shared/Ids';
import { Language } from '../shared/Language';

/** The new value of one field of a contact, or the whole contact after a merge or a split. */
export const FieldUpdate = taggedUnion('FieldUpdate', {
  Merged: { contact: Contact, mergedIn: set(ContactId) },
  HashtagsUpdated: { hashtags: map(HashTagId, HashTag) },
  TypeUpdated: { tpe: ContactType },
  EmailsUpdated: { emails: withDefault(array(ContactEmail), []) },
  PhoneNumbersUpdated: { numbers: withDefault(array(ContactPhoneNumber), []) },
  DeactivatedUpdated: { rsn: optional(DeactivateReason) },
  AddressUpdated: { address: optional(ContactAddress) },
  SkillsUpdated: { skills: set(SkillId) },
  Split: { contact: Contact, from: optional(ContactId) },
  RelationUpdated: { relations: set(ContactId) },
  LanguageUpdated: { language: optional(Language) },
});
export type FieldUpdate = Type<typeof FieldUpdate>;
