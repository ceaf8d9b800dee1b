import * as TestClock from 'effect/testing/TestClock';
import { beforeAll, expect, test } from 'vitest';
import { completePages, morePages } from '../../core/Pages';
import { emptyList } from '../../core/QueryPagingService';
import { Effect } from '../../effect';
import { phoneNumberRules } from '../../messages/call/phoneNumbers';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactQuery } from '../../messages/contact/ContactQuery';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId, CxId } from '../../messages/shared/Ids';
import { defaultRegionCode } from '../../messages/shared/RegionCode';
import { makeLoggedUser } from '../LoggedUser';
import { applyPushedContact, makeContactListOps, toListContent } from './ContactListOps';

beforeAll(() => Effect.runPromise(phoneNumberRules.load));

const person = (lastName: string, id = lastName): Contact => ({
  ...ContactSyntax.blankContact(id as ContactId),
  tpe: { __tpe: 'Person', lastName },
});
const names = (contacts: readonly Contact[]) => contacts.map(({ tpe }) => tpe.__tpe === 'Person' && tpe.lastName);
const people = (count: number) =>
  Array.from({ length: count }, (_, index) => person(`p${String(index).padStart(5, '0')}`));
const listed = (items: readonly Contact[], isWhole: boolean, query: Partial<ContactQuery> = {}) => ({
  ...emptyList({ ...ContactQuerySyntax.empty, ...query }),
  items,
  pages: isWhole ? completePages : morePages,
  lastFetchedItem: items.at(-1)!,
});

test.each([
  { typed: '+420 777\u00a0123 ', fullText: '+420777123 ' },
  { typed: '777 12', fullText: '77712' },
  { typed: 'Jan  Nov ', fullText: 'Jan  Nov ' },
])('sends "$fullText" to the server for "$typed", and keeps the text as typed', async ({ typed, fullText }) => {
  const asked: unknown[] = [];
  const list = makeContactListOps({
    abId: 'ab' as AddressBookId,
    loggedUser: makeLoggedUser(),
    routing: {
      queryContacts: (_, query) =>
        Effect.as(
          Effect.sync(() => asked.push(query)),
          { result: [] },
        ),
    },
  });
  const { next } = await Effect.runPromise(list.contactListData.subscribe);
  const queryNow = async () => (await Effect.runPromise(next)).query;
  await Effect.runPromise(list.setPeopleFilter(false));
  await Effect.runPromise(list.setPlatformUsersOnly(true));
  await Effect.runPromise(list.setCallableOnly(true));
  await Effect.runPromise(list.setSearchText(typed));
  await Effect.runPromise(list.loadMore);
  expect(asked).toEqual([{ query: { ...ContactQuerySyntax.empty, fullText, isCallable: true }, count: 30 }]);
  expect((await queryNow()).fullText).toBe(typed);
  await Effect.runPromise(list.setSearchText());
  expect(await queryNow()).toEqual({
    ...ContactQuerySyntax.empty,
    contactType: new Set(['Groups', 'People']),
    isCallable: true,
  });
});

test.each([
  { fullText: '777 123 456', content: { __tpe: 'PotentialContact', phoneNumber: '+420777123456' } },
  { fullText: 'a@example.com ', content: { __tpe: 'PotentialContact', email: 'a@example.com' } },
  { fullText: 'Jan', content: { __tpe: 'ContactResults', contacts: [] } },
])('if "$fullText" is not found, offers a new contact only for a phone number or e-mail', ({ fullText, content }) => {
  expect(toListContent(listed([], true, { fullText }), defaultRegionCode)).toEqual(content);
  expect(toListContent(listed([], false, { fullText }), defaultRegionCode)).toEqual({
    __tpe: 'ContactResults',
    contacts: [],
  });
});

const thirty = people(30);
test.each([
  {
    title: 'inserts a new contact in order',
    list: listed([person('a'), person('c')], true),
    pushed: person('B'),
    to: 'aBc',
  },
  {
    title: 'moves a renamed contact',
    list: listed([person('a'), person('c')], true),
    pushed: person('d', 'a'),
    to: 'cd',
  },
  {
    title: 'removes a contact that no longer passes the filters',
    list: listed([person('a'), person('c')], true, { contactType: new Set(['People']) }),
    pushed: { ...person('a'), tpe: { __tpe: 'Group', name: 'a' } } as const,
    to: 'c',
  },
  {
    title: 'keeps a contact that only the server can find by the search text',
    list: listed([person('Novák')], true, { fullText: 'novak' }),
    pushed: { ...person('Novák'), version: 1n },
    to: 'Novák',
  },
  {
    title: 'does not add a contact that does not match the search text',
    list: listed([person('Novák')], true, { fullText: 'novak' }),
    pushed: person('z'),
    to: 'Novák',
  },
  {
    title: 'does not add a contact that belongs to a later page',
    list: listed(thirty, false),
    pushed: person('z'),
    to: names(thirty).join(''),
  },
  {
    title: 'adds a contact that sorts between the new and the old name of the last contact',
    list: applyPushedContact(listed([person('a'), person('b'), person('m')], false), person('c', 'm')),
    pushed: person('k'),
    to: 'abck',
  },
  {
    title: 'adds a contact at the end if all pages are loaded',
    list: listed(thirty, true),
    pushed: person('z'),
    to: `${names(thirty).join('')}z`,
  },
])('after a push, $title', ({ list, pushed, to }) => {
  expect(names(applyPushedContact(list, pushed).items).join('')).toBe(to);
});

test('reloads a long list in pages of the usual size after five minutes or a reconnect', async () => {
  const all = people(250);
  const asked: unknown[] = [];
  const loggedUser = makeLoggedUser();
  const list = makeContactListOps({
    abId: 'ab' as AddressBookId,
    loggedUser,
    routing: {
      queryContacts: (_, query) =>
        Effect.sync(() => {
          asked.push(query.count);
          const from = 'page' in query ? Number(query.page) : 0;
          const to = from + query.count;
          return { result: all.slice(from, to), ...(to < all.length && { next: String(to) }) };
        }),
    },
  });
  const test = Effect.gen(function* () {
    const after = (minutes: number) =>
      Effect.gen(function* () {
        yield* TestClock.adjust(minutes * 60_000);
        asked.length = 0;
        yield* list.refreshIfNeeded;
        return [...asked];
      });
    for (let page = 0; page < 8; page++) yield* list.loadMore;
    expect(yield* after(4)).toEqual([]);
    const usualPages = Array(8).fill(30);
    expect(yield* after(2)).toEqual(usualPages);
    expect(yield* after(4)).toEqual([]);
    yield* loggedUser.update((user) => ({ ...user, connectionId: 'cx' as CxId }));
    expect(yield* after(0)).toEqual(usualPages);
    yield* loggedUser.set(makeLoggedUser().now()); // offline: does not reload
    expect(yield* after(0)).toEqual([]);
    yield* Effect.andThen(list.setSearchText(), list.loadMore); // as when the screen opens
    expect(asked).toEqual([30]);
  });
  await Effect.runPromise(Effect.provide(test, TestClock.layer()));
});
