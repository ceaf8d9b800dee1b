import { array, map, optional, record, set, type Type, text, tuple, withDefault } from '../../core/Codec';
import { HashTag } from '../shared/HashTag';
import { ContactId, HashTagId, SkillId } from '../shared/Ids';
import { ContactAddress } from './ContactAddress';
import { ContactEmailType } from './ContactEmail';
import { ContactPhoneType } from './ContactPhoneNumber';
import { ContactType } from './ContactType';

export const CreateContact = record('CreateContact', {
  tpe: ContactType,
  phoneNumbers: withDefault(array(tuple(ContactPhoneType, text)), []),
  emails: withDefault(array(tuple(ContactEmailType, text)), []),
  address: optional(ContactAddress),
  relation: withDefault(set(ContactId), new Set()),
  skills: withDefault(set(SkillId), new Set()),
  hashTags: withDefault(map(HashTagId, HashTag), new Map()),
});
export type CreateContact = Type<typeof CreateContact>;
