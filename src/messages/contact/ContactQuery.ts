import { array, boolean, enumeration, optional, record, set, type Type, text } from '../../core/Codec';
import { HashTag } from '../shared/HashTag';
import { ContactId, SkillId } from '../shared/Ids';
import { ContactGender } from './ContactType';

export const ContactTypeQuery = enumeration('ContactTypeQuery', 'People', 'Groups', 'Anonymous');
export type ContactTypeQuery = Type<typeof ContactTypeQuery>;

/**
 * A filter for contacts. A contact must meet all conditions, but absent conditions and empty lists are ignored. If a
 * condition lists several values, one of them must match.
 */
export const ContactQuery = record('ContactQuery', {
  fullText: optional(text),
  gender: optional(ContactGender),
  contactType: set(ContactTypeQuery),
  externalId: optional(text),
  /** Whether one of the contact's e-mail addresses belongs to a user of the service. */
  hasQuelvan: optional(boolean),
  relation: set(ContactId),
  skills: set(SkillId),
  hashTags: array(HashTag),
  isCallable: optional(boolean),
  includeDeactivated: boolean,
});
export type ContactQuery = Type<typeof ContactQuery>;
