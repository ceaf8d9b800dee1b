import type { Contact } from '../../src/messages/contact/Contact';
import * as ContactSyntax from '../../src/messages/contact/ContactSyntax';
import type { ContactGender } from '../../src/messages/contact/ContactType';
import type { HashTag } from '../../src/messages/shared/HashTag';
import type { ContactId } from '../../src/messages/shared/Ids';
import { czech, english } from '../../src/messages/shared/Language';
import type { UserInfo } from '../../src/messages/user/UserInfo';
import { makeChance } from './chance';
import { founded, skillSet, tag } from './configuration';
import { companies, names, sampleCustomers } from './contactNames';
import { withoutAccents } from './people';
import { ago, day, hour } from './times';

const count = 300;

const byId = (hashTags: readonly HashTag[]) => new Map(hashTags.map((hashTag) => [hashTag.hashTagId, hashTag]));

/** Returns the e-mail domain of a company, for example "hotel-morava.example" for "Hotel Morava". */
const domainOf = (company: string) =>
  `${withoutAccents(company)
    .toLowerCase()
    .match(/[a-z0-9]+/g)
    ?.join('-')}.example`;
const work = { __tpe: 'Work' } as const;
const personal = { __tpe: 'Personal' } as const;
const emailOf = (name: string, domain?: string) => ({
  tpe: domain ? work : personal,
  email: `${withoutAccents(name).toLowerCase().replace(' ', '.')}@${domain ?? 'mail.example'}`,
});

export const nameOf = ({ tpe }: Contact) => {
  if (tpe.__tpe === 'Group') return tpe.name;
  return tpe.__tpe === 'Person' ? `${tpe.firstName} ${tpe.lastName}` : '';
};

/** Creates the address book: companies with their employees, colleagues, private persons and anonymous contacts. */
export const makeSampleContacts = (colleagues: readonly UserInfo[]) => {
  const chance = makeChance(3);
  const contacts = new Map<ContactId, Contact>();

  const add = (tpe: Contact['tpe'], more: Partial<Contact>) => {
    const created = founded + chance.below(1500) * day + chance.below(9) * hour;
    const contact: Contact = { ...ContactSyntax.blankContact(chance.id(created)), version: 1n, tpe, ...more };
    contacts.set(contact.id, contact);
    return contact;
  };
  /** Creates a phone number that no other contact has: it ends with the number of contacts so far. */
  const phone = (tpe: 'Mobile' | 'Fixed', abroad = false) => ({
    tpe: { __tpe: tpe },
    phone:
      (tpe === 'Mobile' ? '+420601001' : abroad ? '+442079460' : '+420220001') + String(contacts.size).padStart(3, '0'),
  });
  const addPerson = (name: string, more: Partial<Contact>, gender?: ContactGender, label?: string) => {
    const [firstName = '', lastName = ''] = name.split(' ');
    const salutation = chance.happens(0.06) ? chance.pick(['Ing.', 'Mgr.', 'MBA', 'Ph.D.']) : undefined;
    return add(
      {
        __tpe: 'Person',
        ...(label && { label }),
        ...(salutation && { salutation }),
        firstName,
        lastName,
        ...(gender && { gender }),
      },
      { phoneNumbers: [phone('Mobile')], ...more },
    );
  };
  const someone = (abroad: boolean) => {
    const gender = chance.pick(['Male', 'Female'] as const);
    const [first, last] = names[abroad ? 'english' : 'czech'][gender];
    return { name: `${chance.pick(first)} ${chance.pick(last)}`, gender };
  };

  for (const [company = '', street = '', city = '', zip = ''] of companies) {
    const abroad = /^[A-Z]/.test(zip);
    const language = abroad ? english : czech;
    const domain = domainOf(company);
    const group = add(
      { __tpe: 'Group', name: company },
      {
        language,
        address: { street, city, zip },
        phoneNumbers: [phone('Fixed', abroad)],
        emails: [{ tpe: work, email: `info@${domain}` }],
        skills: skillSet(chance.happens(0.25) ? ['vip'] : []),
        hashTags: byId([
          tag('customer', 10_000 + contacts.size * 7),
          tag('contract', chance.pick(['Basic', 'Business', 'Premium'])),
        ]),
      },
    );
    const employ = (name: string, gender: ContactGender, label?: string) => {
      const phoneNumbers = [phone('Mobile'), ...(chance.happens(0.4) ? [phone('Fixed', abroad)] : [])];
      const more = { language, phoneNumbers, emails: [emailOf(name, domain)], relation: new Set([group.id]) };
      return addPerson(name, more, gender, label).id;
    };
    const named = sampleCustomers.filter((row) => row[3] === company);
    const members = named.map(([gender, name = '', label]) => employ(name, gender as ContactGender, label));
    for (let others = 1 + chance.below(3); others > 0; others--) {
      const { name, gender } = someone(abroad);
      members.push(employ(name, gender));
    }
    contacts.set(group.id, { ...group, relation: new Set(members) });
  }

  for (const { id, userName, firstName, lastName, position } of colleagues) {
    const emails = [{ tpe: work, email: userName, quelvan: id }];
    const onlyByApp = userName.startsWith('filip@') && { phoneNumbers: [] };
    addPerson(`${firstName} ${lastName}`, { emails, ...onlyByApp }, undefined, position);
  }

  for (let n = 0; n < 10; n++) add({ __tpe: 'Anonymous', phone: true }, { phoneNumbers: [phone('Mobile')] });
  add({ __tpe: 'Anonymous', phone: false }, { emails: [{ tpe: personal, email: 'nightowl77@mail.example' }] });
  add({ __tpe: 'AnonymousBusinessChat' }, { businessChat: new Map([['example-care', 'urn:mbid:AQAAY0001']]) });

  for (const [gender, name = '', , employer] of sampleCustomers) {
    const more = { emails: [emailOf(name)], hashTags: byId([tag('newsletter')]) };
    if (!employer) addPerson(name, more, gender as ContactGender);
  }

  // Some contacts are deactivated, others are duplicates that were merged.
  const [by, when] = [colleagues[0]!.id, ago(6 * day)];
  const deactivate = (contact: Contact, reason: string) =>
    contacts.set(contact.id, { ...contact, deactivated: { __tpe: 'Deactivated', by, at: when, reason } });
  const merge = (twin: Contact, name: string) => {
    const kept = [...contacts.values()].find((contact) => nameOf(contact) === name)!;
    contacts.set(twin.id, { ...twin, deactivated: { __tpe: 'Merged', by, at: when, to: kept.id } });
    contacts.set(kept.id, { ...kept, merged: new Set([twin.id]) });
  };
  const shop = add({ __tpe: 'Group', name: 'Videopůjčovna Retro' }, { phoneNumbers: [phone('Fixed')] });
  const owner = addPerson('Otakar Zelinka', { relation: new Set([shop.id]) }, 'Male', 'owner');
  deactivate({ ...shop, relation: new Set([owner.id]) }, 'Closed down');
  deactivate(owner, 'Moved abroad');
  merge(add({ __tpe: 'Group', name: 'Morava Hotel, s.r.o.' }, { phoneNumbers: [phone('Fixed')] }), 'Hotel Morava');
  merge(addPerson('Hanka Svobodová', {}), 'Hana Svobodová');

  while (contacts.size < count) {
    const { name, gender } = someone(chance.happens(0.2));
    const emails = chance.happens(0.7) ? [emailOf(name)] : [];
    const hashTags = byId(chance.happens(0.2) ? [tag('slow-payer')] : []);
    addPerson(name, { emails, hashTags, skills: skillSet(chance.happens(0.3) ? ['internet'] : []) }, gender);
  }
  return contacts;
};
