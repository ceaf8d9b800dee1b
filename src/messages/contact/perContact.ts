import type { Contact } from './Contact';

/** Works a value out once for each contact: long lists ask for it again and again, and a contact never changes. */
export const perContact = <A extends string | object>(workOut: (contact: Contact) => A) => {
  const known = new WeakMap<Contact, A>();
  return (contact: Contact): A => {
    let value = known.get(contact);
    if (value === undefined) {
      value = workOut(contact);
      known.set(contact, value);
    }
    return value;
  };
};
