import type { ContactGender, ContactType, Group, Person } from './ContactType';

export const isGroup = (type: ContactType): type is Group => type.__tpe === 'Group';

export const isPersonOrGroup = (type: ContactType): type is Person | Group => type.__tpe === 'Person' || isGroup(type);

export const isAnonymous = (type: ContactType): type is Exclude<ContactType, Person | Group> => !isPersonOrGroup(type);

/** Returns a group's name or a person's last name for searching, or undefined if there is none. */
export const name = (type: ContactType): string | undefined => {
  if (isAnonymous(type)) return undefined;
  return (isGroup(type) ? type.name : type.lastName) || undefined;
};

/** Returns the label, or undefined if it is empty. */
export const label = (type: ContactType): string | undefined => (isPersonOrGroup(type) && type.label) || undefined;

export const gender = (type: ContactType): ContactGender | undefined =>
  type.__tpe === 'Person' ? type.gender : undefined;
