import type { ContactGender, ContactType, Group, Person } from './ContactType';

export const isGroup = (of: ContactType): of is Group => of.__tpe === 'Group';

export const isPersonOrGroup = (of: ContactType): of is Person | Group => of.__tpe === 'Person' || isGroup(of);

export const isAnonymous = (of: ContactType): of is Exclude<ContactType, Person | Group> => !isPersonOrGroup(of);

/** The name by which a contact is found. An empty one counts as none. */
export const name = (of: ContactType): string | undefined => {
  if (isAnonymous(of)) return undefined;
  return (isGroup(of) ? of.name : of.lastName) || undefined;
};

/** An empty label counts as none. */
export const label = (of: ContactType): string | undefined => (isPersonOrGroup(of) && of.label) || undefined;

export const gender = (of: ContactType): ContactGender | undefined => (of.__tpe === 'Person' ? of.gender : undefined);
