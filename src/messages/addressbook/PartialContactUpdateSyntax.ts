import type { Contact } from '../contact/Contact';
import type { FieldUpdate } from './FieldUpdate';

/** The contact after the change. A value that an update lacks is taken away. */
export const applyTo = (update: FieldUpdate, contact: Contact): Contact => {
  switch (update.__tpe) {
    case 'TypeUpdated':
      return { ...contact, tpe: update.tpe };
    case 'PhoneNumbersUpdated':
      return { ...contact, phoneNumbers: update.numbers };
    case 'EmailsUpdated':
      return { ...contact, emails: update.emails };
    case 'RelationUpdated':
      return { ...contact, relation: update.relations };
    case 'SkillsUpdated':
      return { ...contact, skills: update.skills };
    case 'HashtagsUpdated':
      return { ...contact, hashTags: update.hashtags };
    case 'AddressUpdated': {
      const { address: _, ...others } = contact;
      return update.address === undefined ? others : { ...others, address: update.address };
    }
    case 'DeactivatedUpdated': {
      const { deactivated: _, ...others } = contact;
      return update.rsn === undefined ? others : { ...others, deactivated: update.rsn };
    }
    case 'LanguageUpdated': {
      const { language: _, ...others } = contact;
      return update.language === undefined ? others : { ...others, language: update.language };
    }
    case 'Merged':
    case 'Split':
      return update.contact;
  }
};
