import type { ContactGender, ContactType, Group, Person } from './ContactType';

export const isGroup = (of: ContactType): of is Group => of.__tpe === 'Group';

export const isPersonOrGroup = (of: ContactType): of is Person | Group => of.__tpe === 'Person' || isGroup(of);

export const isAnonymous = (of: ContactType): of is Exclude<ContactType, Person | Group> => !isPersonOrGroup(of);

/** Returns the name to search for: a group's name or a person's last name. Undefined if it is empty. */
export const name = (of: ContactType): string | undefined => {
  if (isAnonymous(of)) return undefined;
  return (isGroup(of) ? of.name : of.lastName) || undefined;
};

/** Returns the label, or undefined if it is empty. */
export const label = (of: ContactType): string | undefined => (isPersonOrGroup(of) && of.label) || undefined;

export const gender = (of: ContactType): ContactGender | undefined => (of.__tpe === 'Person' ? of.gender : undefined);
