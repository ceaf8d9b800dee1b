import { compare, compareMemory } from '../../test/bench';
import { emptyList } from '../core/QueryPagingService';
import type { Contact } from '../messages/contact/Contact';
import * as ContactQuerySyntax from '../messages/contact/ContactQuerySyntax';
import { blankContact, orderBySortName } from '../messages/contact/ContactSyntax';
import type { ContactId, UserId, WorkspaceId } from '../messages/shared/Ids';
import type { UserStateUpdate } from '../messages/user/UserStateUpdate';
import { place } from './addressbook/ContactListOps';
import { emptyUserStateData } from './UserStateData';
import { applyNotification, setConfiguration } from './UserStateDataSyntax';

const idOf = <A extends string>(i: number) => `${String(i).padStart(8, '0')}-0b0a-11f1-8000-0123456789ab` as A;
const many = <A>(count: number, make: (i: number) => A) => Array.from({ length: count }, (_, i) => make(i));
/** What an app without services would do: one map, copied for each change, so that views see that it is another one. */
const changedOneByOne = <A extends { readonly id: string }>(held: ReadonlyMap<string, A>, changes: readonly A[]) =>
  changes.reduce((map, change) => new Map(map).set(change.id, change), held);

const workspaces = new Map(
  many(3, (i) => [idOf<WorkspaceId>(i), { name: `Desk ${i}`, iconSetId: 1 }] as const),
) as unknown as Parameters<typeof setConfiguration>[1]['workspaces'];
const pushes = many(1000, (i): UserStateUpdate => {
  const state = { __tpe: 'Workspace', workspaceId: idOf<WorkspaceId>(i % 3), since: i } as const;
  const usage = { auxUsage: new Map(), workspaceUsage: new Map([[idOf<WorkspaceId>(i % 3), i]]) };
  return { __tpe: 'UserStateUpdated', userId: idOf<UserId>((i * 7) % 1000), state, ...usage };
});
const configured = setConfiguration(emptyUserStateData, {
  __tpe: 'AuxConfigUpdate',
  auxList: [],
  defaultWorkspace: idOf(0),
  workspaces,
});
const apply = (data: typeof configured) => pushes.reduce((held, push, now) => applyNotification(held, push, now), data);
const company = apply(configured);
const states = pushes.map((push, i) => ({ id: idOf((i * 7) % 1000), push }));
const bareCompany = changedOneByOne(new Map(), states);

const contactOf = (i: number, version = 0n): Contact => ({
  ...blankContact(idOf<ContactId>(i)),
  tpe: { __tpe: 'Person', firstName: `Jan ${i % 97}`, lastName: `Novák ${(i * 7919) % 10_000}` },
  phoneNumbers: [{ tpe: { __tpe: 'Mobile' }, phone: `+4207771${String(i).padStart(5, '0')}` }],
  emails: [{ tpe: { __tpe: 'Work' }, email: `jan.${i}@example.com` }],
  version,
});
const contacts = many(10_000, (i) => contactOf(i)).sort(orderBySortName);
const list = { ...emptyList(ContactQuerySyntax.empty), items: contacts, complete: true };
const bareList = new Map(contacts.map((contact) => [contact.id as string, contact]));
const changed = many(100, (i) => contactOf(i * 100, 1n));
const query = { ...ContactQuerySyntax.empty, fullText: 'novak 77' };

compare(
  '1,000 pushed state changes in a company of 1,000, to a copied Map',
  () => apply(company),
  () => changedOneByOne(bareCompany, states),
);
compareMemory(
  'The states of 1,000 users, in memory, to a Map of the pushes',
  () => apply(configured),
  () => changedOneByOne(new Map(), states),
);
compare(
  '100 pushed changes in a sorted list of 10,000 contacts, to a copied Map',
  () => changed.reduce(place, list),
  () => changedOneByOne(bareList, changed),
);
compare(
  'Searching 10,000 contacts, to looking for the text in their names alone',
  () => contacts.filter((contact) => ContactQuerySyntax.matches(contact, query)),
  () => contacts.filter(({ tpe }) => tpe.__tpe === 'Person' && tpe.lastName?.toLowerCase().includes('novák 77')),
);
