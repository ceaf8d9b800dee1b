import { changeField, withMember } from '../../core/change';
import { isDeepEqual } from '../../core/isDeepEqual';
import { memoizePerObject } from '../../core/memoizePerObject';
import type { Contact } from './Contact';
import type { ContactQuery, ContactTypeQuery } from './ContactQuery';
import * as ContactSyntax from './ContactSyntax';
import type { ContactType } from './ContactType';
import * as ContactTypeSyntax from './ContactTypeSyntax';

export const empty: ContactQuery = {
  contactType: new Set(),
  relation: new Set(),
  skills: new Set(),
  hashTags: [],
  includeDeactivated: false,
};

export const withContactType = (query: ContactQuery, include: boolean, kind: ContactTypeQuery): ContactQuery =>
  changeField(query, 'contactType', (kinds) => withMember(kinds, kind, include));

export const withIncludeDeactivated = (query: ContactQuery, includeDeactivated: boolean): ContactQuery => ({
  ...query,
  includeDeactivated,
});

const typePredicates: Readonly<Record<ContactTypeQuery, (tpe: ContactType) => boolean>> = {
  People: (tpe) => tpe.__tpe === 'Person',
  Groups: ContactTypeSyntax.isGroup,
  Anonymous: ContactTypeSyntax.isAnonymous,
};

const searchTexts = memoizePerObject(({ tpe, emails, phoneNumbers, address }: Contact) =>
  [
    ContactTypeSyntax.name(tpe),
    ContactTypeSyntax.label(tpe),
    ...emails.map(({ email }) => email),
    ...phoneNumbers.map(({ phone }) => phone),
    address?.street,
    address?.city,
    address?.zip,
    address?.region,
    address?.country,
  ].flatMap((text) => text?.toLowerCase() ?? []),
);

const matchesIfSet = <A>(wanted: A | undefined, actual: A) => wanted === undefined || wanted === actual;
const matchesAnyIfSet = <A>(wanted: Iterable<A>, accepts: (one: A) => boolean) => {
  const all = [...wanted];
  return all.length === 0 || all.some(accepts);
};
const containsText = (contact: Contact, text: string) => {
  const wanted = text.toLowerCase();
  return searchTexts(contact).some((found) => found.includes(wanted));
};

/** Whether a contact matches the query. Merged contacts never match. Ignores `externalId`, which contacts lack. */
export const matches = (contact: Contact, query: ContactQuery): boolean => {
  const { tpe, relation, skills, hashTags, deactivated } = contact;
  const { fullText } = query;
  return (
    (!deactivated || (deactivated.__tpe === 'Deactivated' && query.includeDeactivated)) &&
    matchesIfSet(query.gender, ContactTypeSyntax.gender(tpe)) &&
    matchesIfSet(query.hasQuelvan, ContactSyntax.hasPlatformUser(contact)) &&
    matchesIfSet(query.isCallable, ContactSyntax.isCallable(contact)) &&
    matchesAnyIfSet(query.contactType, (kind) => typePredicates[kind](tpe)) &&
    matchesAnyIfSet(query.relation, (id) => relation.has(id)) &&
    matchesAnyIfSet(query.skills, (id) => skills.has(id)) &&
    matchesAnyIfSet(query.hashTags, (tag) => isDeepEqual(hashTags.get(tag.hashTagId), tag)) &&
    (fullText === undefined || containsText(contact, fullText))
  );
};
