import { array, boolean, enumeration, optional, record, set, type Type, text } from '../../core/Codec';
import { HashTag } from '../shared/HashTag';
import { ContactId, SkillId } from '../shared/Ids';
import { ContactGender } from './ContactType';

export const ContactTypeQuery = enumeration('ContactTypeQuery', 'People', 'Groups', 'Anonymous');
export type ContactTypeQuery = Type<typeof ContactTypeQuery>;

/** Which contacts a list wants. What is absent or empty accepts every contact; of several values one is enough. */
export const ContactQuery = record('ContactQuery', {
  fullText: optional(text),
  gender: optional(ContactGender),
  contactType: set(ContactTypeQuery),
  externalId: optional(text),
  /** Whether an e-mail address belongs to a user of the service. */
  hasQuelvan: optional(boolean),
  relation: set(ContactId),
  skills: set(SkillId),
  hashTags: array(HashTag),
  isCallable: optional(boolean),
  includeDeactivated: boolean,
});
export type ContactQuery = Type<typeof ContactQuery>;
