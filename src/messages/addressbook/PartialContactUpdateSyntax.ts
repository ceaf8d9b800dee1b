import { change } from '../../core/change';
import type { Contact } from '../contact/Contact';
import type { FieldUpdate } from './FieldUpdate';

/** Returns the contact with the update applied. An update without a value removes the field. */
export const applyTo = (update: FieldUpdate, contact: Contact): Contact => {
  switch (update.__tpe) {
    case 'TypeUpdated':
      return change(contact, { tpe: update.tpe });
    case 'PhoneNumbersUpdated':
      return change(contact, { phoneNumbers: update.numbers });
    case 'EmailsUpdated':
      return change(contact, { emails: update.emails });
    case 'RelationUpdated':
      return change(contact, { relation: update.relations });
    case 'SkillsUpdated':
      return change(contact, { skills: update.skills });
    case 'HashtagsUpdated':
      return change(contact, { hashTags: update.hashtags });
    case 'AddressUpdated':
      return change(contact, { address: update.address });
    case 'DeactivatedUpdated':
      return change(contact, { deactivated: update.rsn });
    case 'LanguageUpdated':
      return change(contact, { language: update.language });
    case 'Merged':
    case 'Split':
      return update.contact;
  }
};
