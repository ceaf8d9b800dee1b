import { beforeAll, expect, test } from 'vitest';
import { completePages, loadingPages } from '../../core/Pages';
import { Effect } from '../../effect';
import { phoneNumberRules } from '../../messages/call/phoneNumbers';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { ContactId } from '../../messages/shared/Ids';
import { defaultRegionCode } from '../../messages/shared/RegionCode';
import type { ContactListData } from '../../services/addressbook/ContactListOps';
import { contactForTypedNumber, findMatchingNumber, fromListData, typedNumber } from './ContactListDataMobile';

beforeAll(() => Effect.runPromise(phoneNumberRules.load));

const person = (lastName: string, ...phones: readonly string[]): Contact => ({
  ...ContactSyntax.blankContact(lastName as ContactId),
  tpe: { __tpe: 'Person', lastName },
  phoneNumbers: phones.map((phone) => ({ tpe: { __tpe: 'Mobile' }, phone })),
});
const listOf = (...contacts: readonly Contact[]): ContactListData => ({
  query: ContactQuerySyntax.empty,
  pages: completePages,
  isOutdated: false,
  content: { __tpe: 'ContactResults', contacts },
});

test('groups contacts by initial, and reuses the rows when only the paging state changes', async () => {
  const [adam, eva, cerna, cech] = ['Adam', 'eva', 'Černá', 'Čech'].map((name) => person(name));
  const data = listOf(adam!, eva!, cerna!, cech!);
  const { rows } = await Effect.runPromise(fromListData(data));
  expect(rows).toEqual(['a', adam, 'c', cerna, cech, 'e', eva]);
  expect(rows[1]).toBe(adam);
  expect((await Effect.runPromise(fromListData({ ...data, pages: loadingPages }))).rows).toBe(rows);
});

test.each([
  { typed: '112', number: '112', whose: undefined },
  { typed: '601 001 112', number: '+420601001112', whose: 'Long' },
  { typed: '+44 20 7946 0112', number: '+442079460112', whose: 'Abroad' },
  { typed: '158', number: '158', whose: 'Police' },
  { typed: 'novak', number: undefined, whose: undefined },
])('reads the typed text "$typed" as the number $number, and finds the contact $whose', ({ typed, number, whose }) => {
  const found = listOf(
    person('Long', '+420601001112'),
    person('Abroad', '+420220001158', '+442079460112'),
    person('Police', '158'),
  );
  const data = { ...found, query: { ...ContactQuerySyntax.empty, fullText: typed } };
  expect(typedNumber(data, defaultRegionCode)).toBe(number);
  expect(contactForTypedNumber(data, defaultRegionCode)?.id).toBe(whose);
});

test.each([
  ['1001 05', '+420601001057'],
  ['+420 220', '+420220001057'],
  ['57', '+420601001057'],
  ['99', undefined],
  ['Nov 1', undefined],
  ['', undefined],
])('matches the typed text "%s" with the phone number %s', (typed, number) => {
  expect(findMatchingNumber(typed, person('Nová', '+420601001057', '+420220001057'))).toBe(number);
});
