import type { Member } from '../../src/core/Codec';
import { isDeepEqual } from '../../src/core/isDeepEqual';
import type { ContactUpdate } from '../../src/messages/addressbook/ContactUpdate';
import type { ClientContactUpdateType } from '../../src/messages/contact/ClientContactUpdate';
import type { Contact } from '../../src/messages/contact/Contact';
import type { ContactEmail, ContactEmailType } from '../../src/messages/contact/ContactEmail';
import type { ContactPhoneNumber, ContactPhoneType } from '../../src/messages/contact/ContactPhoneNumber';
import { type Company, findUserByName } from '../company/company';
import { refuse } from '../reply';

const refuseOutdated = () => refuse(409, 'The contact was changed in the meantime');
const requireUnchanged = <A>(stored: A, current: A) => isDeepEqual(stored, current) || refuseOutdated();

/** Removes the entry `current` and inserts `update` at `idx`, by default at the end. Both entries are optional. */
const replaceIn = <A>(entries: readonly A[], current: A | undefined, update: A | undefined, idx = entries.length) => {
  const place = current ? entries.findIndex((entry) => isDeepEqual(entry, current)) : undefined;
  if (place === -1) return refuseOutdated();
  const others = entries.filter((_, index) => index !== place);
  return update ? [...others.slice(0, idx), update, ...others.slice(idx)] : others;
};

const phoneOf = ([tpe, phone]: readonly [ContactPhoneType, string]): ContactPhoneNumber => ({ tpe, phone });
/** Creates a contact's e-mail entry, linked to the user with this address if there is one. */
const emailOf = (company: Company, [tpe, email]: readonly [ContactEmailType, string]): ContactEmail => {
  const user = findUserByName(company, email);
  return { tpe, email, ...(user && { quelvan: user.id }) };
};

type Edits = {
  readonly [K in ClientContactUpdateType['__tpe']]: (
    contact: Contact,
    update: Member<typeof ClientContactUpdateType, K>,
    company: Company,
  ) => readonly [Contact, ContactUpdate];
};
/** The function for each type of update. Returns the updated contact, and the entry for the contact's history. */
const edits: Edits = {
  ContactTypeUpdate: (contact, { current, update }) => {
    requireUnchanged(contact.tpe, current);
    return [
      { ...contact, tpe: update },
      { __tpe: 'UpdateContactType', current, next: update },
    ];
  },
  ContactPhoneNumberUpdate: (contact, { current, update, idx }) => {
    const [from, to] = [current && phoneOf(current), update && phoneOf(update)];
    const change = { ...(from && { current: from }), ...(to && { update: to }), ...(idx !== undefined && { idx }) };
    return [
      { ...contact, phoneNumbers: replaceIn(contact.phoneNumbers, from, to, idx) },
      { __tpe: 'UpdateContactPhoneNumber', ...change },
    ];
  },
  ContactEmailUpdate: (contact, { current, update, idx }, company) => {
    // Ignores the link to a user, who may have been invited after the entry was stored.
    const isCurrent = ({ tpe, email }: ContactEmail) => isDeepEqual([tpe, email], current);
    const from = current && (contact.emails.find(isCurrent) ?? refuseOutdated());
    const to = update && emailOf(company, update);
    const change = { ...(from && { current: from }), ...(to && { update: to }), ...(idx !== undefined && { idx }) };
    return [
      { ...contact, emails: replaceIn(contact.emails, from, to, idx) },
      { __tpe: 'UpdateContactEmail', ...change },
    ];
  },
  ContactAddressUpdate: ({ address, ...contact }, { current, update }) => {
    requireUnchanged(address, current);
    return [
      { ...contact, ...(update && { address: update }) },
      { __tpe: 'UpdateContactAddress', ...(current && { current }), ...(update && { next: update }) },
    ];
  },
  ContactRelationUpdate: (contact, { remove, add }, { contacts }) => {
    if ([...add].some((id) => !contacts.has(id))) return refuse(404, 'No such contact');
    const kept = [...contact.relation].filter((id) => !remove.has(id));
    return [
      { ...contact, relation: new Set([...kept, ...add]) },
      { __tpe: 'UpdateContactRelation', remove, add, removeLabels: [], addLabels: [] },
    ];
  },
  ContactSkillUpdate: (contact, { current, update }) => {
    requireUnchanged(contact.skills, current);
    const remove = new Set([...current].filter((skill) => !update.has(skill)));
    const add = new Set([...update].filter((skill) => !current.has(skill)));
    return [
      { ...contact, skills: update },
      { __tpe: 'UpdateContactSkill', remove, add },
    ];
  },
  ContactHashTagUpdate: (contact, { remove, add }) => {
    const kept = [...contact.hashTags].filter(([id]) => !remove.has(id));
    const added = [...add].filter(([id, hashTag]) => !isDeepEqual(contact.hashTags.get(id), hashTag));
    return [
      { ...contact, hashTags: new Map([...kept, ...add]) },
      { __tpe: 'UpdateContactHashTag', remove, add: new Map(added) },
    ];
  },
};

export const editContact = (company: Company, contact: Contact, update: ClientContactUpdateType) =>
  (
    edits[update.__tpe] as (
      contact: Contact,
      update: ClientContactUpdateType,
      company: Company,
    ) => ReturnType<Edits['ContactTypeUpdate']>
  )(contact, update, company);
