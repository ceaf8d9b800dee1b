import { changeIn, withMember } from '../../core/change';
import { onceForEach } from '../../core/onceForEach';
import { same } from '../../core/same';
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
  changeIn(query, 'contactType', (kinds) => withMember(kinds, kind, include));

export const withIncludeDeactivated = (query: ContactQuery, includeDeactivated: boolean): ContactQuery => ({
  ...query,
  includeDeactivated,
});

const kinds: Readonly<Record<ContactTypeQuery, (tpe: ContactType) => boolean>> = {
  People: (tpe) => tpe.__tpe === 'Person',
  Groups: ContactTypeSyntax.isGroup,
  Anonymous: ContactTypeSyntax.isAnonymous,
};

const searchTexts = onceForEach(({ tpe, emails, phoneNumbers, address }: Contact) =>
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

const is = <A>(wanted: A | undefined, actual: A) => wanted === undefined || wanted === actual;
const anyOf = <A>(wanted: Iterable<A>, accepts: (one: A) => boolean) => {
  const all = [...wanted];
  return all.length === 0 || all.some(accepts);
};
const containsText = (contact: Contact, text: string) => {
  const wanted = text.toLowerCase();
  return searchTexts(contact).some((found) => found.includes(wanted));
};

/** Whether a contact matches the query. Merged contacts never match. */
export const matches = (contact: Contact, query: ContactQuery): boolean => {
  const { tpe, relation, skills, hashTags, deactivated } = contact;
  const { fullText } = query;
  return (
    (!deactivated || (deactivated.__tpe === 'Deactivated' && query.includeDeactivated)) &&
    is(query.gender, ContactTypeSyntax.gender(tpe)) &&
    is(query.hasQuelvan, ContactSyntax.hasPlatformUser(contact)) &&
    is(query.isCallable, ContactSyntax.isCallable(contact)) &&
    anyOf(query.contactType, (kind) => kinds[kind](tpe)) &&
    anyOf(query.relation, (id) => relation.has(id)) &&
    anyOf(query.skills, (id) => skills.has(id)) &&
    anyOf(query.hashTags, (tag) => same(hashTags.get(tag.hashTagId), tag)) &&
    (fullText === undefined || containsText(contact, fullText))
  );
};
