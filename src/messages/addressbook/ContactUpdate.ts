import {
  array,
  int32,
  map,
  nullable,
  optional,
  set,
  type Type,
  taggedUnion,
  text,
  tuple,
  withDefault,
} from '../../core/Codec';
import { ContactAddress } from '../contact/ContactAddress';
import { ContactEmail } from '../contact/ContactEmail';
import { ContactPhoneNumber } from '../contact/ContactPhoneNumber';
import { ContactType } from '../contact/ContactType';
import { HashTag } from '../shared/HashTag';
import { ContactId, HashTagId, SkillId } from '../shared/Ids';
import { Language } from '../shared/Language';

/** A past change to one part of a contact. The app adds the names of other contacts, which the server omits. */
export const ContactUpdate = taggedUnion('ContactUpdate', {
  Merge: {
    target: ContactId,
    contacts: set(ContactId),
    /** Each merged contact's name, with its id if the contact can still be opened. */
    displayContacts: withDefault(array(tuple(text, nullable(ContactId))), []),
    displayTarget: optional(text),
  },
  UpdateContactSkill: { remove: set(SkillId), add: set(SkillId) },
  UpdateContactType: { current: optional(ContactType), next: ContactType },
  /** The histories of both contacts contain this entry. In each, `label` is the name of the other contact. */
  Split: { from: ContactId, contactId: ContactId, label: optional(text) },
  UpdateContactRelation: {
    remove: set(ContactId),
    add: set(ContactId),
    removeLabels: withDefault(array(tuple(text, ContactId)), []),
    addLabels: withDefault(array(tuple(text, ContactId)), []),
  },
  UpdateContactPhoneNumber: {
    current: optional(ContactPhoneNumber),
    update: optional(ContactPhoneNumber),
    idx: optional(int32),
  },
  /** If `reason` is absent, the contact was reactivated. */
  UpdateDeactivated: { reason: optional(text) },
  UpdateContactAddress: { current: optional(ContactAddress), next: optional(ContactAddress) },
  UpdateContactLanguage: { current: optional(Language), update: optional(Language) },
  UpdateContactEmail: { current: optional(ContactEmail), update: optional(ContactEmail), idx: optional(int32) },
  UpdateContactHashTag: { remove: set(HashTagId), add: map(HashTagId, HashTag) },
});
export type ContactUpdate = Type<typeof ContactUpdate>;
