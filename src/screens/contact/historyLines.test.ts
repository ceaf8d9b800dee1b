import { afterEach, expect, test } from 'vitest';
import type { Member } from '../../core/Codec';
import type { Id } from '../../core/Id';
import type { ContactHistoryEntry } from '../../messages/addressbook/ContactHistoryEntry';
import type { ContactUpdate } from '../../messages/addressbook/ContactUpdate';
import type { HashTagConfig } from '../../messages/config/HashTagConfig';
import type { SkillInfo } from '../../messages/config/SkillInfo';
import type { ContactPhoneNumber } from '../../messages/contact/ContactPhoneNumber';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { Person } from '../../messages/contact/ContactType';
import type { ContactId, HashTagId, SkillId } from '../../messages/shared/Ids';
import type { Language } from '../../messages/shared/Language';
import { setLocale } from '../../ui/labels/Labels';
import { type HistoryLine, historyLines } from './historyLines';

afterEach(() => setLocale('en_US'));

const [me, jan, gone] = ['me', 'jan', 'gone'] as [ContactId, ContactId, ContactId];
const [vip, sales] = ['vip' as HashTagId, 'sales' as SkillId];
const context = {
  contactId: me,
  hashTagConfigs: new Map([[vip, { id: vip, hashTag: 'VIP' } as HashTagConfig]]),
  skills: new Map([[sales, { id: sales, label: 'Sales' } as SkillInfo]]),
};

/** A history line as text: a link as "[text](id)", hashtags and skills as their ids. */
const toText = (line: HistoryLine) => {
  switch (line.__tpe) {
    case 'Label':
      return `${line.text}:`;
    case 'Value':
      return line.text;
    case 'ContactLink':
      return `[${line.text}](${line.contactId})`;
    case 'Skills':
      return line.skills.map(({ id }) => id).join();
    case 'HashTag':
      return line.hashTag.hashTagId;
  }
};
const describeEntry = (what: ContactHistoryEntry[1], entryId = 'change') =>
  historyLines([entryId as Id, what, undefined], context).map(toText);

const eva: Person = { __tpe: 'Person', lastName: 'Malá' };
const full: Person = { ...eva, firstName: 'Eva', salutation: 'Ing.', gender: 'Female', label: 'VIP' };
const anonymous = { __tpe: 'Anonymous', phone: true } as const;
const phone = (number: string, tag?: string): ContactPhoneNumber => ({
  phone: number,
  tpe: tag === undefined ? { __tpe: 'Mobile' } : { __tpe: 'Custom', tag },
});
const email = { email: 'eva@example.com', tpe: { __tpe: 'Work' } } as const;
const brno = { street: 'Dlouhá 1', city: 'Brno', region: 'JM', zip: '602 00' };

type Change<K extends ContactUpdate['__tpe']> = Omit<Member<typeof ContactUpdate, K>, '__tpe'>;
const makeCases = <K extends ContactUpdate['__tpe']>(
  __tpe: K,
  ...cases: readonly (readonly [Change<K>, ...string[]])[]
) => cases.map(([change, ...lines]) => [{ __tpe, ...change } as unknown as ContactUpdate, lines] as const);

test.each([
  ...makeCases(
    'UpdateContactType',
    [{ next: full }],
    [
      { current: eva, next: full },
      'Contact renamed from:',
      'Person: Malá',
      'to:',
      'Person (female): Eva Malá, Ing. (VIP)',
    ],
    [{ current: { __tpe: 'Group', name: 'Tea', label: '' }, next: anonymous }, 'Contact name deleted:', 'Group: Tea'],
    [{ current: anonymous, next: eva }, 'Contact renamed to:', 'Person: Malá'],
    [{ current: eva, next: { __tpe: 'AnonymousBusinessChat' } }],
  ),
  ...makeCases(
    'UpdateContactPhoneNumber',
    [{}],
    [{ update: phone('112') }, 'Phone added:', '112 (Mobile)'],
    [{ current: phone('112', ' ') }, 'Phone removed:', '112'],
    [{ current: phone('112'), update: phone('112') }, 'Changed order of phone number:', '112 (Mobile)'],
    [{ current: phone('112'), update: phone('112', 'Car') }, 'Phone updated:', '112 (Mobile)', 'to:', '112 (Car)'],
  ),
  ...makeCases('UpdateContactEmail', [
    { current: email, update: email },
    'Changed order of email:',
    'eva@example.com (Work)',
  ]),
  ...makeCases(
    'UpdateContactAddress',
    [{ next: brno }, 'Address added:', 'Dlouhá 1', 'Brno', 'JM 602 00'],
    [{ current: { street: 'A' }, next: { street: 'A' } }, 'Address updated:', 'A', 'to:', 'A'],
  ),
  ...makeCases('UpdateContactRelation', [
    { add: new Set(), remove: new Set(), addLabels: [['Jan', jan]], removeLabels: [['Tea', me]] },
    ...['Added members/groups:', '[Jan](jan)', 'Removed members/groups:', '[Tea](me)'],
  ]),
  ...makeCases('UpdateContactSkill', [
    { add: new Set([sales, 'unknown' as SkillId]), remove: new Set(['unknown' as SkillId]) },
    ...['Skill added:', 'sales'],
  ]),
  ...makeCases('UpdateContactHashTag', [
    { add: new Map([[vip, { __tpe: 'SimpleHashTag', hashTagId: vip }]]), remove: new Set([vip, 'old' as HashTagId]) },
    ...['Updated Hashtags:', 'vip', 'Removed Hashtags:', '#VIP'],
  ]),
  ...makeCases(
    'UpdateContactLanguage',
    [{}, 'Language removed:'],
    [{ update: 'cs_CZ' as Language }, 'Language updated:', 'cs_CZ'],
  ),
  ...makeCases(
    'UpdateDeactivated',
    [{}, 'Contact reactivated:'],
    [{ reason: 'Moved' }, 'Contact deactivated:', 'Moved'],
  ),
  ...makeCases(
    'Merge',
    [
      {
        target: me,
        contacts: new Set([jan, gone]),
        displayContacts: [
          ['Jan', jan],
          ['Gone', undefined],
        ],
      },
      ...['Contacts merged into:', '[Jan](jan)', 'Gone'],
    ],
    [
      { target: jan, contacts: new Set([me]), displayContacts: [], displayTarget: 'Jan' },
      'Contact merged to:',
      '[Jan](jan)',
    ],
    [{ target: jan, contacts: new Set([me]), displayContacts: [] }],
  ),
  ...makeCases(
    'Split',
    [{ from: me, contactId: jan, label: 'Jan' }, 'Contact split to:', '[Jan](jan)'],
    [{ from: jan, contactId: me }, 'Contact split from:'],
  ),
])('describes the history entry %j', (update, lines) => {
  expect(describeEntry({ R: update })).toEqual(lines);
});

test('says that a contact was created or synchronized', () => {
  expect(describeEntry({ L: ContactSyntax.blankContact(me) }, me)).toEqual(['Contact created:']);
  expect(describeEntry({ L: ContactSyntax.blankContact(me) })).toEqual(['Contact synchronized:']);
});

test('writes the description in the language of the device', () => {
  setLocale('cs_CZ');
  expect(describeEntry({ R: { __tpe: 'UpdateContactPhoneNumber', update: phone('112') } })).toEqual([
    'Telefon přidán:',
    '112 (Mobil)',
  ]);
});
