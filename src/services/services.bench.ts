import { compareTimes } from '../../test/bench';
import type { Member } from '../core/Codec';
import { completePages } from '../core/Pages';
import { emptyList } from '../core/QueryPagingService';
import type { Contact } from '../messages/contact/Contact';
import * as ContactQuerySyntax from '../messages/contact/ContactQuerySyntax';
import * as ContactSyntax from '../messages/contact/ContactSyntax';
import type { ContactId, UserId, WorkspaceId } from '../messages/shared/Ids';
import type { UserStateUpdate } from '../messages/user/UserStateUpdate';
import { applyPushedContact } from './addressbook/ContactListOps';
import { emptyUserStateData } from './userState/UserStateData';
import * as UserStateDataSyntax from './userState/UserStateDataSyntax';

const idOf = <A extends string>(i: number) => `${String(i).padStart(8, '0')}-0b0a-11f1-8000-0123456789ab` as A;
const many = <A>(count: number, make: (i: number) => A) => Array.from({ length: count }, (_, i) => make(i));

const workspaces = new Map(
  many(3, (i) => [idOf<WorkspaceId>(i), { name: `Desk ${i}`, iconSetId: 1 }] as const),
) as unknown as Parameters<typeof UserStateDataSyntax.setConfiguration>[1]['workspaces'];
const pushes = many(1000, (i): Member<typeof UserStateUpdate, 'UserStateUpdated'> => {
  const state = { __tpe: 'Workspace', workspaceId: idOf<WorkspaceId>(i % 3), since: i } as const;
  const usage = { auxUsage: new Map(), workspaceUsage: new Map([[idOf<WorkspaceId>(i % 3), i]]) };
  return { __tpe: 'UserStateUpdated', userId: idOf<UserId>((i * 7) % 1000), state, ...usage };
});
const configured = UserStateDataSyntax.setConfiguration(emptyUserStateData, {
  __tpe: 'AuxConfigUpdate',
  auxList: [],
  defaultWorkspace: idOf(0),
  workspaces,
});
const apply = (data: typeof configured) =>
  pushes.reduce((states, push, now) => UserStateDataSyntax.applyNotification(states, push, now), data);
const company = apply(configured);
const bareCompany = new Map(pushes.map((push) => [push.userId, push]));
const contactOf = (i: number, version = 0n): Contact => ({
  ...ContactSyntax.blankContact(idOf<ContactId>(i)),
  tpe: { __tpe: 'Person', firstName: `Jan ${i % 97}`, lastName: `Novák ${(i * 7919) % 10_000}` },
  phoneNumbers: [{ tpe: { __tpe: 'Mobile' }, phone: `+4207771${String(i).padStart(5, '0')}` }],
  emails: [{ tpe: { __tpe: 'Work' }, email: `jan.${i}@example.com` }],
  version,
});
const contacts = many(10_000, (i) => contactOf(i)).sort(ContactSyntax.orderBySortName);
const list = { ...emptyList(ContactQuerySyntax.empty), items: contacts, pages: completePages };
const changed = many(100, (i) => contactOf(i * 100, 1n));

// React renders a list again only if it is a new object, so the baselines copy their collections as well.
compareTimes(
  'Applying 1,000 pushed state changes in a company of 1,000 users, compared to copying a Map',
  () => apply(company),
  () => pushes.reduce((states, push) => new Map(states).set(push.userId, push), bareCompany),
);
compareTimes(
  'Applying 100 pushed changes to a sorted list of 10,000 contacts, compared to copying an array',
  () => changed.reduce(applyPushedContact, list),
  () => changed.reduce((states, contact) => states.map((one) => (one.id === contact.id ? contact : one)), contacts),
);
