import { type Id, timestampMillis } from '../../src/core/Id';
import type { ClientNote } from '../../src/messages/addressbook/ClientNote';
import type { ContactHistoryEntry } from '../../src/messages/addressbook/ContactHistoryEntry';
import type { ContactUpdate } from '../../src/messages/addressbook/ContactUpdate';
import type { NoteContent } from '../../src/messages/addressbook/NoteContent';
import type { Contact } from '../../src/messages/contact/Contact';
import { czech } from '../../src/messages/shared/Language';
import { type Cast, isSampleFile } from './cast';
import type { Chance } from './chance';
import type { Company } from './company';
import { skillSet, tag } from './configuration';
import { notes } from './contactNames';
import { ago, day, minute } from './times';

/** A long history of a contact, oldest first, with every type of change. It ends with the contact as it is now. */
const makeLongHistory = (contact: Contact, cast: Cast): readonly ContactHistoryEntry[1][] => {
  const { id: target, tpe, emails, merged } = contact;
  if (tpe.__tpe !== 'Person') throw new Error('The regular customer is a person');
  const nobody = { __tpe: 'Anonymous', phone: true } as const;
  const maiden = { ...tpe, lastName: 'Bílá' };
  const email = emails[0]!;
  const oldEmail = { ...email, email: 'hana.bila@mail.example' };
  const fixed = { tpe: { __tpe: 'Fixed' }, phone: '+420541001001' } as const;
  const [flat, house] = [
    { street: 'Lidická 12', city: 'Brno', zip: '602 00' },
    { street: 'Květná 3', city: 'Telč' },
  ];
  const [employer, friend] = [cast.contact('Kavárna Zrnko').id, cast.contact('Markéta Bílková').id];
  const relation = { remove: new Set<never>(), add: new Set<never>(), removeLabels: [], addLabels: [] };
  const skills = skillSet(['internet', 'vip']);
  const [vip, newsletter] = [tag('vip'), tag('newsletter')];
  const tagged = (...hashTags: readonly (typeof vip)[]): ContactUpdate => ({
    __tpe: 'UpdateContactHashTag',
    remove: new Set(),
    add: new Map(hashTags.map((hashTag) => [hashTag.hashTagId, hashTag])),
  });
  const contracts = ['Basic', 'Business', 'Premium'].map((contract) => tagged(tag('contract', contract)));

  const changes: readonly ContactUpdate[] = [
    { __tpe: 'UpdateContactType', current: nobody, next: maiden },
    { __tpe: 'UpdateContactEmail', update: oldEmail, idx: 0 },
    { __tpe: 'UpdateContactPhoneNumber', update: fixed, idx: 1 },
    { __tpe: 'UpdateContactPhoneNumber', current: fixed, update: fixed, idx: 0 },
    { __tpe: 'UpdateContactAddress', next: flat },
    { __tpe: 'UpdateContactLanguage', update: czech },
    { __tpe: 'UpdateContactSkill', remove: new Set(), add: skills },
    { __tpe: 'UpdateContactRelation', ...relation, add: new Set([employer]) },
    ...Array.from({ length: 12 }, () => contracts).flat(),
    { __tpe: 'UpdateContactType', current: maiden, next: tpe },
    { __tpe: 'UpdateContactEmail', current: oldEmail, update: email, idx: 0 },
    { __tpe: 'UpdateContactAddress', current: flat, next: house },
    { __tpe: 'UpdateDeactivated', reason: 'Has moved away' },
    { __tpe: 'UpdateDeactivated' },
    { __tpe: 'UpdateContactRelation', ...relation, remove: new Set([employer]) },
    { __tpe: 'Split', from: target, contactId: friend },
    { __tpe: 'Merge', target, contacts: merged, displayContacts: [] },
    tagged(vip, newsletter),
    { __tpe: 'UpdateContactHashTag', remove: new Set([vip.hashTagId, tag('contract').hashTagId]), add: new Map() },
    { __tpe: 'UpdateContactSkill', remove: skills, add: new Set() },
    { __tpe: 'UpdateContactLanguage', current: czech },
    { __tpe: 'UpdateContactAddress', current: house },
    { __tpe: 'UpdateContactPhoneNumber', current: fixed },
  ];
  const created: Contact = { ...contact, tpe: nobody, emails: [], hashTags: new Map(), merged: new Set() };
  return [{ L: created }, ...changes.map((R) => ({ R })), { L: contact }];
};

/** The newest notes: the author's first name, the age in minutes, and the text or the name of a sample file. */
const newestNotes: readonly (readonly [by: string, minutes: number, text: string])[] = [
  ['Lucie', 40 * 24 * 60, 'contract.pdf'],
  ['Petr', 9 * 24 * 60, 'photo.png'],
  ['Petr', 9 * 24 * 60 - 2, 'Takhle má zapojený router. Zásuvka je za skříní.'],
  [
    'Ann',
    26 * 60,
    'Stěhuje se, nejspíš v lednu.\n\nNová adresa: Botanická 48, třetí patro, zvonek „Svobodovi“. Manžel pracuje na noční, takže technik až po desáté: +420 601 001 234. Plán bytu je na https://www.example.com/botanicka-48.',
  ],
  ['Ann', 25 * 60, 'floor-plan.png'],
  ['Ann', 18, 'Ozve se jí Marek kvůli termínu.'],
];

/** Gives one regular customer so many changes and notes that they fill more than one page. */
export const fillRegularCustomer = (company: Company, cast: Cast, chance: Chance) => {
  const contact = cast.contact('Hana Svobodová');
  const colleagues = ['Ann', 'Lucie', 'Jana', 'Tereza'].map(cast.user);

  /** Returns a time between the contact's creation (if `part` is 0) and 45 days ago (if `part` is 1). */
  const moment = (part: number) => {
    const begun = timestampMillis(contact.id);
    return begun + part * (ago(45 * day) - begun);
  };

  const changes = makeLongHistory(contact, cast);
  company.contactHistory.set(
    contact.id,
    changes.map((change, index) => {
      const made = chance.id(moment(index / changes.length));
      return [
        index === 0 ? contact.id : made,
        change,
        'L' in change && index > 0 ? undefined : chance.pick(colleagues),
      ];
    }),
  );

  const noteOf = (by: ClientNote['by'], time: number, text: string): ClientNote => {
    const noteId = chance.id<'Note'>(time);
    const content: NoteContent = isSampleFile(text)
      ? { __tpe: 'FileNote', fileContent: cast.storeSampleFile(text, 'ContactNote') }
      : { __tpe: 'TextNote', textContent: { content: text, isPrivate: false }, hashTags: new Set() };
    return { noteId, updateId: noteId as Id as ClientNote['updateId'], by, content };
  };
  const older = Array.from({ length: 60 }, (_, index) =>
    noteOf(chance.pick(colleagues), moment(index / 60), chance.pick(notes)),
  );
  const newer = newestNotes.map(([by, minutes, text]) => noteOf(cast.user(by), ago(minutes * minute), text));
  const move = [...company.tasks.values()].find(({ label }) => label.includes('stěhuji se o dvě ulice'))!;
  company.notes.set(contact.id, [...older, ...newer.slice(0, -1), { ...newer.at(-1)!, linkedTask: move.id }]);
};
