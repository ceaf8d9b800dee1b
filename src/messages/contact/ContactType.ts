import { boolean, enumeration, localDate, type Member, optional, type Type, taggedUnion, text } from '../../core/Codec';

export const ContactGender = enumeration('ContactGender', 'Male', 'Female');
export type ContactGender = Type<typeof ContactGender>;

/** The type and name of a contact. */
export const ContactType = taggedUnion('ContactType', {
  /** A contact without a name. Identified by a phone number or, if `phone` is false, by an e-mail address. */
  Anonymous: { phone: boolean },
  /** An organisation. The contact's `relation` contains its members. */
  Group: { label: optional(text), name: text },
  Person: {
    label: optional(text),
    /** Titles, shown after the name. */
    salutation: optional(text),
    firstName: optional(text),
    lastName: text,
    gender: optional(ContactGender),
    dateOfBirth: optional(localDate),
  },
  AnonymousBusinessChat: {},
});
export type ContactType = Type<typeof ContactType>;
export type Person = Member<typeof ContactType, 'Person'>;
export type Group = Member<typeof ContactType, 'Group'>;
