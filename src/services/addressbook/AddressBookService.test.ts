import * as TestClock from 'effect/testing/TestClock';
import { v1 } from 'uuid';
import { expect, test } from 'vitest';
import { timestampMillis } from '../../core/Id';
import { type FailureReason, isRefusal, type RequestFailure } from '../../core/RequestFailure';
import { Deferred, Effect, Exit, Fiber } from '../../effect';
import type { ClientNote, NoteRequestId } from '../../messages/addressbook/ClientNote';
import type { ContactContentUpdateType } from '../../messages/addressbook/ContactContentUpdate';
import type { FieldUpdate } from '../../messages/addressbook/FieldUpdate';
import type { NoteContent } from '../../messages/addressbook/NoteContent';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId, CxId, E164, FileId, NoteId, TaskId, UserId } from '../../messages/shared/Ids';
import { czech } from '../../messages/shared/Language';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import { makeLoggedUser } from '../LoggedUser';
import { sendPendingMessages } from '../outbox/sendPendingMessages';
import type { OutgoingMessage } from '../outbox/UnsentMessages';
import * as UnsentMessagesSyntax from '../outbox/UnsentMessagesSyntax';
import { makeAddressBookService } from './AddressBookService';
import { noNotes } from './ClientNotes';
import { contactKey, findOpenContact } from './ContactData';
import { withTexts } from './EditState';

const abId = 'ab' as AddressBookId;
const [ann, bob] = ['ann', 'bob'] as [UserId, UserId];
const person = (lastName: string, fields: Partial<Contact> = {}): Contact => ({
  ...ContactSyntax.blankContact(lastName as ContactId),
  tpe: { __tpe: 'Person', lastName },
  ...fields,
});
const eva = person('Eva');
const noteContent = (content: string): NoteContent => ({
  __tpe: 'TextNote',
  textContent: { content, isPrivate: false },
  hashTags: new Set(),
});
const draft = (text: string) => ({ text, hashTags: new Set<never>() });
/** A note created at the given minute. */
const note = (minute: number, text: string, by = ann): ClientNote => {
  const id = v1({ msecs: minute * 60_000 + 1, nsecs: 0, clockseq: 0 });
  return { noteId: id as string as NoteId, updateId: id as string as NoteRequestId, by, content: noteContent(text) };
};
const stored = { fileName: 'tea.txt', mimeType: 'text/plain', size: 3, fileId: 'file' as FileId };
const task = (id: string, due: number) => ({ id: id as TaskId, due: { due } }) as ClientUserTask;

type Answer = Deferred.Deferred<unknown, RequestFailure>;
type Operation = keyof AddressBookRouting;

/** Starts the service with a fake server. The test answers its requests in any order, with `reply` and `fail`. */
const setUp = () => {
  const requests: { readonly name: string; readonly args: readonly unknown[]; readonly answer: Answer }[] = [];
  const routing = new Proxy({} as AddressBookRouting, {
    get:
      (_, name: string) =>
      (...args: readonly unknown[]) =>
        Effect.suspend(() => {
          const answer: Answer = Deferred.makeUnsafe();
          requests.push({ name, args, answer });
          return Deferred.await(answer);
        }),
  });
  const loggedUser = makeLoggedUser();
  const logIn = (user: UserId, connectionId = 'cx' as CxId) =>
    loggedUser.update((logged) => ({ ...logged, user, connectionId }));
  Effect.runSync(logIn(ann));
  const service = makeAddressBookService({
    routing,
    loggedUser,
    files: { send: () => Effect.void, remove: () => Effect.void },
  });

  /** Lets all fibers run until they wait for a response or the clock. */
  const settle = Effect.repeat(Effect.yieldNow, { times: 20 });
  const take = (name: Operation) =>
    Effect.map(settle, () => {
      const at = requests.findIndex((request) => request.name === name);
      if (at === -1) throw new Error(`No pending request ${name}, only ${requests.map((request) => request.name)}`);
      return requests.splice(at, 1)[0]!;
    });
  const reply = (name: Operation, value?: unknown) =>
    Effect.gen(function* () {
      const { args, answer } = yield* take(name);
      yield* Deferred.succeed(answer, value);
      yield* settle;
      return args;
    });
  const fail = (name: Operation, message = 'lost', reason: FailureReason = 'Unanswered') =>
    Effect.flatMap(take(name), ({ answer }) => Effect.andThen(Deferred.fail(answer, { reason, message }), settle));
  const dataNow = Effect.gen(function* () {
    yield* settle;
    const { next } = yield* service.source.subscribe;
    return yield* next;
  });
  const dataOf = (contactId: ContactId) =>
    Effect.map(dataNow, ({ contacts }) => contacts.get(contactKey(abId, contactId)));
  return {
    ...{ service, loggedUser, logIn, settle, reply, fail, dataNow },
    /** The names of the requests that the test has not answered yet. */
    requests: Effect.map(settle, () => requests.map(({ name }) => name)),
    data: (contact = eva) => Effect.map(dataOf(contact.id), (data) => data!),
    dataOf,
    push: (update: ContactContentUpdateType, contact = eva) =>
      service.applyContentUpdate({ abId, contactId: contact.id, update }),
    /** Opens a contact, and answers the requests that load it and subscribe to its changes. */
    open: (contact = eva) =>
      Effect.gen(function* () {
        const opening = yield* Effect.forkChild(service.openContact(abId, contact.id));
        yield* reply('getContact', contact);
        yield* reply('monitorContacts');
        yield* reply('getContacts', [contact]);
        return (yield* Fiber.join(opening))!;
      }),
  };
};
type SetUp = ReturnType<typeof setUp>;
/** After a lost response, the app polls to see whether the request succeeded. Answers all polls except the last one. */
const answerPollsExceptLast = (answerPoll: Effect.Effect<unknown, unknown>) =>
  Effect.repeat(Effect.andThen(answerPoll, TestClock.adjust('5 seconds')), { times: 11 });
const check = (title: string, steps: (given: SetUp) => Effect.Effect<unknown, unknown>) =>
  test(title, () => {
    const given = setUp();
    const work = Effect.forkChild(sendPendingMessages(given.service.outbox), { startImmediately: true });
    return Effect.runPromise(Effect.andThen(work, steps(given)).pipe(Effect.provide(TestClock.layer())));
  });

check(
  'shares one request among all callers that open a contact, even if one of them is interrupted',
  ({ service, requests, ...server }) =>
    Effect.gen(function* () {
      const ask = service.getContact(abId, eva.id);
      const asking = yield* Effect.forEach(Array(10).fill(ask) as (typeof ask)[], (one) => Effect.forkChild(one));
      expect(yield* requests).toEqual(['getContact']);
      yield* Fiber.interrupt(asking[0]!);
      yield* server.reply('getContact', eva);
      expect(yield* Fiber.join(asking[9]!)).toEqual(eva);
      const [, { contacts }] = (yield* server.reply('monitorContacts')) as [CxId, { contacts: ReadonlySet<unknown> }];
      expect([...contacts]).toEqual([[abId, eva.id]]);
      yield* server.reply('getContacts', [eva]); // the reload, because Eva may have changed before the subscription
      expect((yield* service.openContact(abId, eva.id))?.contactId).toBe(eva.id);
      expect(yield* requests).toEqual([]);
    }),
);

check('requests a contact again if it is opened after a failure', ({ service, reply, fail, requests, dataNow }) =>
  Effect.gen(function* () {
    const first = yield* Effect.forkChild(service.openContact(abId, eva.id));
    yield* fail('getContact');
    expect(yield* Fiber.join(first)).toBeUndefined();
    expect((yield* dataNow).failures.get(contactKey(abId, eva.id))).toMatchObject({ message: 'lost' });
    yield* TestClock.adjust('5 seconds');
    yield* fail('getContact', 'still lost');
    const second = yield* Effect.forkChild(service.openContact(abId, eva.id));
    yield* reply('getContact');
    expect(yield* reply('getContact', person('Eva', { id: 'merged into' as ContactId }))).toContain('Deactivated');
    yield* fail('monitorContacts');
    expect((yield* Fiber.join(second))?.getCurrentId()).toBe('merged into');
    expect((yield* dataNow).failures.size).toBe(0);
    yield* TestClock.adjust('5 seconds');
    yield* reply('monitorContacts'); // only the subscription is retried
    expect(yield* requests).toEqual(['getContacts']);
  }),
);

check('retries opening a contact until it is closed or the server refuses', (given) =>
  Effect.gen(function* () {
    const { service, reply, fail, requests, dataOf } = given;
    const [jan, petr] = [person('Jan'), person('Petr')];
    for (const [contact, reason] of [[eva], [jan], [petr, 'Forbidden']] as const) {
      yield* Effect.forkChild(service.openContact(abId, contact.id));
      yield* fail('getContact', 'no', reason);
    }
    yield* service.closeContact(abId, jan.id);
    for (const pause of ['5 seconds', '10 seconds'] as const) {
      yield* TestClock.adjust(pause);
      expect(yield* requests).toEqual(['getContact']);
      yield* fail('getContact');
    }
    yield* TestClock.adjust('20 seconds');
    expect((yield* reply('getContact', eva))[0]).toBe(eva.id);
    expect(yield* dataOf(eva.id)).toBeDefined();
  }),
);

check('opens a deactivated contact, even if the server responds with an error to requests for active ones', (given) =>
  Effect.gen(function* () {
    const { service, reply, fail, dataOf } = given;
    yield* Effect.forkChild(service.openContact(abId, eva.id));
    yield* fail('getContact', '404', 'Overtaken');
    expect(yield* reply('getContact', eva)).toContain('Deactivated');
    expect(yield* dataOf(eva.id)).toBeDefined();
  }),
);

check('shows a listed contact at once, and then reloads it', (given) =>
  Effect.gen(function* () {
    const { service, reply, data, requests } = given;
    for (const [list, found] of [
      [yield* service.contactList(abId), person('Jan')],
      [yield* service.searchList(abId), eva],
    ] as const) {
      yield* Effect.forkChild(list.loadMore);
      yield* reply('queryContacts', { result: [found] });
    }
    expect(yield* service.getContact(abId, eva.id)).toEqual(eva);
    yield* reply('monitorContacts');
    yield* reply('getContacts', [person('Eva', { version: 1n })]);
    expect((yield* data()).contact.version).toBe(1n);
    expect(yield* requests).toEqual([]);
  }),
);

check('lists an open contact once a pushed change makes it match, and under its new id after a merge', (given) =>
  Effect.gen(function* () {
    const { service, open, push, reply } = given;
    const list = yield* service.contactList(abId);
    yield* Effect.forkChild(list.loadMore);
    yield* reply('queryContacts', { result: [person('Adam')] });
    yield* open(ContactSyntax.blankContact(eva.id));
    expect(list.findLoaded(eva.id)).toBeUndefined(); // the list shows only persons and groups
    yield* push({ __tpe: 'Field', field: { __tpe: 'TypeUpdated', tpe: eva.tpe } });
    expect(list.findLoaded(eva.id)?.tpe).toEqual(eva.tpe);
    const jan = person('Jan');
    yield* push({ __tpe: 'Field', field: { __tpe: 'Merged', contact: jan, mergedIn: new Set([eva.id]) } });
    expect([list.findLoaded(eva.id), list.findLoaded(jan.id)]).toEqual([undefined, jan]);
  }),
);

check('reloads a listed contact even if the server refuses to report its changes', (given) =>
  Effect.gen(function* () {
    const { service, reply, fail, data } = given;
    yield* Effect.forkChild((yield* service.contactList(abId)).loadMore);
    yield* reply('queryContacts', { result: [eva] });
    yield* service.openContact(abId, eva.id);
    yield* fail('monitorContacts', '404', 'Overtaken');
    yield* reply('getContacts', [person('Eva', { version: 1n })]);
    expect((yield* data()).contact.version).toBe(1n);
  }),
);

check('opens a previously loaded contact at once, in its latest version', (given) =>
  Effect.gen(function* () {
    const { service, reply, push, requests } = given;
    const naming = yield* Effect.forkChild(service.getContacts(abId, [eva.id]));
    yield* reply('getContacts', [eva]);
    yield* Fiber.join(naming);
    expect(yield* service.getContact(abId, eva.id)).toEqual(eva);
    const changed = person('Eva', { version: 1n });
    yield* push({ __tpe: 'FullDetail', contact: changed });
    yield* service.closeContact(abId, eva.id);
    expect(yield* service.getContact(abId, eva.id)).toEqual(changed);
    expect(yield* requests).not.toContain('getContact');
  }),
);

check('closes a contact that no longer exists, unless the user has edited it', (given) =>
  Effect.gen(function* () {
    const { service, reply, dataOf, dataNow } = given;
    const jan = person('Jan');
    const naming = yield* Effect.forkChild(service.getContacts(abId, [eva.id, jan.id]));
    yield* reply('getContacts', [eva, jan]);
    yield* Fiber.join(naming);
    yield* service.openContact(abId, eva.id);
    const written = (yield* service.openContact(abId, jan.id))!;
    yield* written.contactOps.beginEdit;
    yield* written.contactOps.modifyEditState((edit) => withTexts(edit, { nameText: 'Jan Brown' }));
    while ((yield* given.requests).includes('monitorContacts')) yield* reply('monitorContacts');
    while ((yield* given.requests).includes('getContacts')) yield* reply('getContacts', []);
    while ((yield* given.requests).includes('getContact')) yield* reply('getContact');
    expect(yield* dataOf(eva.id)).toBeUndefined();
    expect((yield* dataNow).failures.get(contactKey(abId, eva.id))).toMatchObject({ reason: 'Overtaken' });
    expect(yield* dataOf(jan.id)).toBeDefined();
  }),
);

check('keeps a contact that was just created, although the server cannot load it yet', (given) =>
  Effect.gen(function* () {
    const { service, reply, dataOf } = given;
    const created = person('Jan', { id: v1({ msecs: 1, nsecs: 0 }) as string as ContactId });
    yield* Effect.forkChild(service.openContact(abId, created.id));
    yield* reply('getContact', created);
    const reloadInVain = Effect.all([reply('monitorContacts'), reply('getContacts', []), reply('getContact')]);
    yield* reloadInVain;
    expect(yield* dataOf(created.id)).toBeDefined();
    yield* TestClock.adjust('2 minutes');
    yield* service.monitorContacts;
    yield* reloadInVain;
    expect(yield* dataOf(created.id)).toBeUndefined();
  }),
);

check('retries a new contact that the server cannot load yet', (given) =>
  Effect.gen(function* () {
    const { service, reply, fail, dataOf, requests } = given;
    const created = person('Jan', { id: v1({ msecs: 1, nsecs: 0 }) as string as ContactId });
    const naming = yield* Effect.forkChild(Effect.flip(service.getContacts(abId, [eva.id, created.id])));
    yield* reply('getContacts', [eva]);
    expect(isRefusal(yield* Fiber.join(naming))).toBe(false);
    yield* Effect.forkChild(service.openContact(abId, created.id));
    yield* reply('getContact');
    yield* fail('getContact', '404', 'Overtaken');
    yield* TestClock.adjust('5 seconds');
    yield* reply('getContact', created);
    expect(yield* dataOf(created.id)).toBeDefined();
    expect(yield* requests).toEqual(['monitorContacts']);
  }),
);

check('removes a contact from its list if the server no longer knows it', (given) =>
  Effect.gen(function* () {
    const { service, reply, fail, dataOf, dataNow } = given;
    const list = yield* service.contactList(abId);
    const listing = yield* Effect.forkChild(list.loadMore);
    yield* reply('queryContacts', { result: [eva] });
    yield* Fiber.join(listing);
    yield* service.openContact(abId, eva.id);
    yield* reply('monitorContacts');
    yield* fail('getContacts', '404', 'Overtaken');
    yield* fail('getContact', '404', 'Overtaken');
    expect(yield* dataOf(eva.id)).toBeUndefined();
    expect((yield* dataNow).failures.get(contactKey(abId, eva.id))).toMatchObject({ reason: 'Overtaken' });
    expect(list.findLoaded(eva.id)).toBeUndefined();
  }),
);

check('keeps the newer version in the list when an older one is closed', (given) =>
  Effect.gen(function* () {
    const { service, open, reply } = given;
    yield* open();
    const list = yield* service.contactList(abId);
    yield* Effect.forkChild(list.loadMore);
    yield* reply('queryContacts', { result: [person('Eva', { version: 1n })] });
    yield* service.closeContact(abId, eva.id);
    expect(list.findLoaded(eva.id)?.version).toBe(1n);
  }),
);

check('keeps a merged contact open until no screen shows any of its ids', ({ service, open, dataOf, requests }) =>
  Effect.gen(function* () {
    const before = 'before' as ContactId;
    yield* open(person('Eva', { merged: new Set([before]) }));
    expect((yield* service.openContact(abId, before))?.contactId).toBe(eva.id);
    yield* service.closeContact(abId, eva.id, [before]);
    expect(yield* requests).toEqual([]);
    expect(yield* dataOf(eva.id)).toBeDefined();
    yield* service.closeContact(abId, before);
    expect(yield* dataOf(eva.id)).toBeUndefined();
  }),
);

check('finds a contact by the id of a duplicate, even if the server no longer lists that id', (given) =>
  Effect.gen(function* () {
    const { service, reply, dataNow } = given;
    const mergedTwice = 'merged twice' as ContactId;
    const opening = yield* Effect.forkChild(service.getContact(abId, mergedTwice));
    yield* reply('getContact', eva);
    expect(yield* Fiber.join(opening)).toEqual(eva);
    yield* reply('monitorContacts');
    yield* reply('getContacts', [eva]);
    for (const id of [mergedTwice, eva.id]) expect(findOpenContact(yield* dataNow, abId, id)?.contact).toEqual(eva);
    yield* service.restoreUnsavedInput([{ abId, contact: eva, notes: noNotes }]); // as when a window closes
    expect((yield* dataNow).contacts.size).toBe(1);
  }),
);

check('retries a failed subscription, and then reloads the contacts', (given) =>
  Effect.gen(function* () {
    const { service, reply, fail, data, requests } = given;
    const jan = person('Jan');
    yield* Effect.forkChild(service.openContact(abId, eva.id));
    yield* reply('getContact', eva);
    yield* fail('monitorContacts');
    yield* Effect.forkChild(service.openContact(abId, jan.id)); // must not replace the retry for Eva
    yield* reply('getContact', jan);
    expect(yield* requests).toEqual([]);
    yield* TestClock.adjust('5 seconds');
    yield* reply('monitorContacts');
    yield* fail('getContacts');
    yield* TestClock.adjust('10 seconds');
    yield* reply('monitorContacts');
    yield* reply('getContacts', [person('Eva', { version: 1n }), person('Jan', { version: 1n })]);
    expect([(yield* data()).contact.version, (yield* data(jan)).contact.version]).toEqual([1n, 1n]);
    yield* TestClock.adjust('5 seconds');
    expect(yield* requests).toEqual([]);
    yield* TestClock.adjust('1 minute'); // the lost request can no longer arrive, so the app resubscribes
    const [, { contacts }] = (yield* reply('monitorContacts')) as [CxId, { contacts: ReadonlySet<unknown> }];
    expect(contacts.size).toBe(2);
    yield* reply('getContacts', []);
  }),
);

check('sends notes and edits to the contact that another one was merged into', (given) =>
  Effect.gen(function* () {
    const { open, push, reply, data, dataOf } = given;
    const jan = person('Jan', { phoneNumbers: [{ tpe: { __tpe: 'Mobile' }, phone: '+420777123456' }] });
    const { notes, contactOps } = yield* open();
    yield* push({ __tpe: 'Field', field: { __tpe: 'Merged', contact: jan, mergedIn: new Set([eva.id]) } });
    const [, { contacts }] = (yield* reply('monitorContacts')) as [CxId, { contacts: ReadonlySet<unknown> }];
    expect([...contacts]).toEqual([[abId, jan.id]]);
    yield* reply('getContacts', [jan]);
    yield* push({ __tpe: 'Field', field: { __tpe: 'LanguageUpdated', language: czech } }, jan);
    expect((yield* data()).contact).toEqual({ ...jan, language: czech });

    yield* notes.createNote(noteContent('Hi'));
    expect((yield* reply('createTextNote', note(1, '').noteId))[0]).toBe(jan.id);
    yield* Effect.forkChild(notes.loadMore);
    expect((yield* reply('noteHistory', { result: [] }))[0]).toBe(jan.id);
    yield* contactOps.beginEdit;
    yield* contactOps.phones.remove(0);
    yield* Effect.forkChild(contactOps.saveEdit);
    expect((yield* reply('updateContact'))[1]).toMatchObject({ contactId: jan.id });

    // `FullDetail` has the same effect as a reload, which reveals the merge if the push about it was missed.
    const older = person('Older');
    yield* open(older);
    const deactivated = { __tpe: 'Merged', by: ann, at: 0, to: jan.id } as const;
    yield* push({ __tpe: 'FullDetail', contact: { ...older, deactivated } }, older);
    yield* reply('monitorContacts');
    yield* reply('getContacts', [jan]);
    expect((yield* dataOf(older.id))?.contact).toEqual(jan);
  }),
);

check('reloads open contacts after a reconnect, and keeps newer pushed changes', (given) =>
  Effect.gen(function* () {
    const { service, open, push, reply, data, requests } = given;
    const jan = person('Jan');
    yield* open();
    yield* open(jan);
    yield* service.newContact(abId);
    yield* service.monitorContacts;
    const [, { contacts }] = (yield* reply('monitorContacts')) as [CxId, { contacts: ReadonlySet<unknown> }];
    expect(contacts.size).toBe(2); // without the new contact
    yield* push({ __tpe: 'Field', field: { __tpe: 'LanguageUpdated', language: czech } });
    const stale = [person('Eva', { version: 1n }), person('Jan', { version: 1n })];
    expect(yield* reply('getContacts', stale)).toEqual([abId, 'Merged', [eva.id, jan.id]]);
    expect((yield* data(jan)).contact.version).toBe(1n);
    expect((yield* data()).contact.version).toBe(0n);
    expect(yield* reply('getContacts', [person('Eva', { version: 2n })])).toEqual([abId, 'Merged', [eva.id]]);
    expect((yield* data()).contact.version).toBe(2n);
    expect(yield* requests).toEqual([]);
  }),
);

check('reloads notes after a reconnect, and retries until the contact is closed', (given) =>
  Effect.gen(function* () {
    const { service, open, reply, fail, data, requests } = given;
    const { notes } = yield* open();
    yield* Effect.forkChild(notes.loadMore);
    yield* reply('noteHistory', { result: [note(1, 'Hi')] });
    yield* service.monitorContacts;
    yield* reply('monitorContacts');
    yield* reply('getContacts', [eva]);
    yield* fail('noteHistory');
    expect(yield* requests).toEqual([]);
    yield* TestClock.adjust('5 seconds');
    yield* reply('noteHistory', { result: [note(2, 'Missed'), note(1, 'Hi')] });
    expect((yield* data()).notesData).toMatchObject({ items: [{}, {}], pages: { __tpe: 'Complete' } });

    yield* service.monitorContacts;
    yield* reply('monitorContacts');
    yield* reply('getContacts', [eva]);
    yield* service.closeContact(abId, eva.id);
    yield* reply('monitorContacts');
    yield* fail('noteHistory');
    yield* TestClock.adjust('5 seconds');
    expect(yield* requests).toEqual([]);
  }),
);

check('shows after a reconnect that a contact was deactivated in the meantime', (given) =>
  Effect.gen(function* () {
    const { service, open, reply, data, requests } = given;
    yield* open();
    yield* service.monitorContacts;
    yield* reply('monitorContacts');
    yield* reply('getContacts', []);
    const deactivated = { __tpe: 'Deactivated', by: ann, at: 0, reason: 'Moved' } as const;
    expect(yield* reply('getContact', person('Eva', { deactivated }))).toEqual([eva.id, abId, 'Deactivated']);
    expect((yield* data()).contact.deactivated).toEqual(deactivated);
    expect(yield* requests).toEqual([]);
  }),
);

check('ignores late responses for a contact that was closed and opened again', (given) =>
  Effect.gen(function* () {
    const { service, open, reply, data, dataOf, settle, requests } = given;
    const { notes } = yield* open();
    yield* Effect.forkChild(notes.loadMore);
    yield* settle;
    yield* service.closeContact(abId, eva.id);
    expect(yield* dataOf(eva.id)).toBeUndefined();
    const [, { contacts }] = (yield* reply('monitorContacts')) as [CxId, { contacts: ReadonlySet<unknown> }];
    expect(contacts.size).toBe(0);
    yield* service.openContact(abId, eva.id);
    yield* reply('monitorContacts');
    yield* reply('getContacts', [eva]);
    yield* reply('noteHistory', { result: [note(1, 'late')] });
    expect((yield* data()).notesData).toMatchObject({ items: [], pages: { __tpe: 'More' } });
    expect(yield* requests).toEqual([]);
  }),
);

check('removes all contacts when another user signs in, even those still loading', (given) =>
  Effect.gen(function* () {
    const { service, open, reply, dataNow, logIn } = given;
    yield* open();
    const list = yield* service.contactList(abId);
    expect(yield* service.contactList(abId)).toBe(list);
    const draft = yield* service.newContact(abId);
    const { contactOps } = (yield* service.openContact(abId, draft))!;
    yield* contactOps.phones.put(9, { tpe: { __tpe: 'Mobile' }, phone: '777123456' });
    const creating = yield* Effect.forkChild(service.createContact(abId, draft));
    const loading = yield* Effect.forkChild(service.getContact(abId, 'jan' as ContactId));
    yield* dataNow;
    yield* service.reset;
    yield* logIn(bob);
    expect(yield* Fiber.join(loading)).toBeUndefined();
    yield* reply('getContact', person('Jan'));
    yield* reply('createContact', person('Created'));
    expect(yield* Fiber.join(creating)).toBe('Created');
    expect((yield* dataNow).contacts.size).toBe(0);
    expect(yield* service.contactList(abId)).not.toBe(list);
  }),
);

check('lists only callable contacts for a transfer, with and without a search', ({ service, reply }) =>
  Effect.gen(function* () {
    const list = yield* service.transferList(abId);
    const ask = Effect.gen(function* () {
      yield* Effect.forkChild(list.loadMore);
      const [, page] = yield* reply('queryContacts', { result: [eva] });
      return (page as { readonly query: unknown }).query;
    });
    const everybody = { ...ContactQuerySyntax.empty, isCallable: true };
    yield* list.setSearchText();
    expect(yield* ask).toEqual(everybody);
    yield* list.setSearchText('eva');
    expect(yield* ask).toEqual({ ...everybody, fullText: 'eva' });
    yield* list.setSearchText();
    expect(yield* ask).toEqual(everybody);
  }),
);

check('saves an edit once, and keeps what is typed in the meantime', ({ open, reply, fail, data, requests }) =>
  Effect.gen(function* () {
    const { contactOps } = yield* open();
    const street = (text: string) =>
      contactOps.modifyEditState((edit) => ({ ...edit, contact: { ...edit.contact, address: { street: text } } }));
    yield* contactOps.beginEdit;
    yield* contactOps.saveEdit;
    expect(yield* data()).not.toHaveProperty('editState'); // closes the form, as there is nothing to save
    expect(yield* requests).toEqual([]);

    yield* contactOps.beginEdit;
    yield* street('Dlouhá');
    yield* Effect.forkChild(contactOps.saveEdit);
    yield* fail('updateContact');
    yield* answerPollsExceptLast(reply('getContacts', [eva]));
    expect((yield* data()).editState?.progress?.__tpe).toBe('InProgress');
    yield* reply('getContacts', [eva]);
    yield* reply('getContacts', [eva]);
    expect((yield* data()).editState).toMatchObject({
      contact: { address: { street: 'Dlouhá' } },
      progress: { __tpe: 'Failed', failure: { reason: 'NotArrived', message: 'lost' } },
    });

    yield* Effect.forkChild(contactOps.saveEdit);
    yield* Effect.forkChild(contactOps.saveEdit);
    expect(yield* requests).toEqual(['updateContact']);
    yield* street('Dlouhá 1');
    yield* reply('updateContact');
    const { contact, editState } = yield* data();
    expect(contact.address).toEqual({ street: 'Dlouhá' });
    expect(editState).not.toHaveProperty('progress');
    yield* Effect.forkChild(contactOps.saveEdit);
    expect(yield* reply('updateContact')).toEqual([
      abId,
      {
        contactId: eva.id,
        updates: [{ __tpe: 'ContactAddressUpdate', current: { street: 'Dlouhá' }, update: { street: 'Dlouhá 1' } }],
      },
    ]);
    expect(yield* data()).toMatchObject({ contact: { address: { street: 'Dlouhá 1' } } });
    expect(yield* data()).not.toHaveProperty('editState');
  }),
);

/** A contact with a phone number, created at the given minute. */
const madeAt = (minute: number, phone: string): Contact => ({
  ...ContactSyntax.blankContact(v1({ msecs: minute * 60_000, nsecs: 0 }) as ContactId),
  phoneNumbers: [{ tpe: { __tpe: 'Mobile' }, phone }],
});

check('keeps a new contact until it is created, and does not mistake an older identical contact for it', (given) =>
  Effect.gen(function* () {
    const { service, reply, fail, dataNow, dataOf, loggedUser, requests } = given;
    const typed = { tpe: { __tpe: 'Mobile' }, phone: '777 123 456' } as const;
    const draft = yield* service.newContact(abId);
    expect(yield* service.createContact(abId, draft)).toBeUndefined(); // not valid without a phone number or an e-mail
    const { contactOps } = (yield* service.openContact(abId, draft))!;
    yield* contactOps.phones.put(9, typed);
    yield* TestClock.setTime(10 * 60_000);
    yield* loggedUser.update((user) => ({ ...user, serverClockAheadMs: 10 * 60_000 }));
    const old = madeAt(15, '+420777123456');

    const refused = yield* Effect.forkChild(Effect.flip(service.createContact(abId, draft)));
    yield* fail('createContact', 'The contact already exists', 'Refused');
    expect(yield* Fiber.join(refused)).toMatchObject({ reason: 'Refused' });
    expect((yield* dataOf(draft))?.editState).toMatchObject({
      contact: { phoneNumbers: [{ phone: '+420777123456' }] },
      progress: { __tpe: 'Failed', failure: { message: 'The contact already exists' } },
    });

    for (const [answerPoll, reason] of [
      [reply('queryContacts', { result: [old] }), 'NotArrived'],
      [fail('queryContacts'), 'Unanswered'],
    ] as const) {
      const lost = yield* Effect.forkChild(Effect.flip(service.createContact(abId, draft)));
      if ((yield* requests).includes('queryContacts')) yield* reply('queryContacts', { result: [old] });
      yield* fail('createContact');
      yield* answerPollsExceptLast(answerPoll);
      expect(lost.pollUnsafe()).toBeUndefined();
      yield* answerPoll;
      expect(yield* Fiber.join(lost)).toMatchObject({ reason });
    }

    const offline = yield* Effect.forkChild(Effect.flip(service.createContact(abId, draft)));
    yield* fail('queryContacts', 'offline', 'NotArrived');
    expect(yield* Fiber.join(offline)).toMatchObject({ reason: 'Unanswered' }); // an earlier attempt may have succeeded

    // The search now finds the contact of an earlier attempt. The change that was typed since then is saved too.
    yield* contactOps.phones.put(9, { ...typed, phone: '777 123 457' });
    const made = madeAt(22, '+420777123456');
    const creating = yield* Effect.forkChild(service.createContact(abId, draft));
    yield* reply('queryContacts', { result: [old, made] });
    const [, request] = yield* reply('updateContact');
    expect(request).toMatchObject({
      contactId: made.id,
      updates: [{ __tpe: 'ContactPhoneNumberUpdate', update: [typed.tpe, '+420777123457'] }],
    });
    expect(yield* Fiber.join(creating)).toBe(made.id);
    yield* service.discardNewContact(abId, draft);
    expect([...(yield* dataNow).contacts.keys()]).toEqual([contactKey(abId, made.id)]);
  }),
);

check('finds a created contact even if the device clock is fast', (given) =>
  Effect.gen(function* () {
    const { service, reply, fail } = given;
    yield* TestClock.setTime(20 * 60_000);
    const draft = yield* service.newContact(abId, '+420777123456' as E164);
    const creating = yield* Effect.forkChild(service.createContact(abId, draft));
    yield* fail('createContact');
    const made = madeAt(10, '+420777123456');
    yield* reply('queryContacts', { result: [made] });
    expect(creating.pollUnsafe()).toEqual(Exit.succeed(made.id));
  }),
);

check('does not add a number twice if the response and the reload are both lost', (given) =>
  Effect.gen(function* () {
    const { open, fail, reply, requests, data } = given;
    const { contactOps } = yield* open();
    yield* contactOps.beginEdit;
    yield* contactOps.phones.put(9, { tpe: { __tpe: 'Mobile' }, phone: '+420777123456' });
    const saveWithFailedReload = (reason: FailureReason, shownReason: FailureReason) =>
      Effect.gen(function* () {
        yield* Effect.forkChild(Effect.ignore(contactOps.saveEdit));
        yield* fail('getContacts', 'asked', reason);
        const failure = { reason: shownReason, message: 'asked' };
        expect((yield* data()).editState?.progress).toEqual({ __tpe: 'Failed', failure });
      });
    yield* Effect.forkChild(Effect.ignore(contactOps.saveEdit));
    yield* fail('updateContact', 'offline', 'NotArrived');
    yield* fail('getContacts');
    yield* saveWithFailedReload('Unanswered', 'NotArrived');
    yield* saveWithFailedReload('Forbidden', 'Forbidden');

    yield* Effect.forkChild(Effect.ignore(contactOps.saveEdit));
    yield* reply('getContacts', [eva]);
    yield* fail('updateContact');
    yield* answerPollsExceptLast(fail('getContacts'));
    yield* fail('getContacts');
    yield* fail('getContacts');
    // The lost request may have added the number. If the reload fails too, the result stays unknown.
    for (const reason of ['Unanswered', 'NotArrived'] as const) yield* saveWithFailedReload(reason, 'Unanswered');
    yield* contactOps.cancelEdit;
    yield* contactOps.beginEdit;
    yield* contactOps.phones.put(9, { tpe: { __tpe: 'Mobile' }, phone: '+420777123456' });
    yield* saveWithFailedReload('NotArrived', 'NotArrived'); // this edit was never sent
    yield* Effect.forkChild(contactOps.saveEdit);
    yield* reply('getContacts', [{ ...eva, phoneNumbers: madeAt(1, '+420777123456').phoneNumbers }]);
    expect(yield* requests).toEqual([]);
    expect((yield* data()).editState).toBeUndefined();
  }),
);

check('shows a new note once and as stored, whether its response or its push comes first', (given) =>
  Effect.gen(function* () {
    const { open, push, reply, data, loggedUser } = given;
    const { notes } = yield* open();
    yield* notes.setSearchText('tea');
    yield* loggedUser.update((user) => ({ ...user, serverClockAheadMs: 60_000 }));
    for (const pushFirst of [true, false]) {
      yield* notes.createNote(noteContent('Hi ')); // the service removes the blank
      const { id } = (yield* data()).notesData.pending[0]!;
      expect(timestampMillis(id)).toBe(60_000); // the server's time, shown as the note's time
      const stored = { ...note(pushFirst ? 5 : 6, 'Hi'), updateId: id as NoteRequestId };
      const pushed = push({ __tpe: 'NoteUpdated', note: stored, localId: id as NoteId });
      if (pushFirst) yield* pushed;
      yield* reply('createTextNote', stored.noteId);
      if (!pushFirst) yield* pushed;
      const { items, pending } = (yield* data()).notesData;
      expect(pending).toEqual([]);
      expect(items.filter((item) => item.note.noteId === stored.noteId)).toMatchObject([{ note: stored }]);
    }
  }),
);

check('keeps the new text of a note that was edited before its response arrived', (given) =>
  Effect.gen(function* () {
    const { open, push, reply, data } = given;
    const { notes } = yield* open();
    yield* Effect.forkChild(notes.loadMore);
    yield* reply('noteHistory', { result: [] });
    yield* notes.createNote(noteContent('Hi'));
    const corrected = note(5, 'Hello');
    yield* push({ __tpe: 'NoteUpdated', note: corrected, localId: corrected.noteId });
    yield* reply('createTextNote', corrected.noteId);
    const { items, pending } = (yield* data()).notesData;
    expect([items.map((item) => item.note), pending]).toEqual([[corrected], []]);
  }),
);

check('keeps notes and edits that failed, and resends them on demand', ({ open, push, ...server }) =>
  Effect.gen(function* () {
    const { reply, fail, data } = server;
    const { notes } = yield* open();
    yield* notes.createNote(noteContent('New'));
    yield* fail('createTextNote', 'no', 'Refused');
    yield* reply('noteHistory', { result: [note(8, 'New')] }); // another note with equal text
    const [{ id, refusal }] = (yield* data()).notesData.pending as [OutgoingMessage];
    expect(refusal?.message).toBe('no');
    yield* notes.change((clientNotes) => UnsentMessagesSyntax.sendAgain(clientNotes, id));
    // The second time has no effect, because the note is already being sent.
    yield* notes.change((clientNotes) => UnsentMessagesSyntax.sendAgain(clientNotes, id));
    expect((yield* reply('createTextNote', note(9, '').noteId))[2]).toBe(id);
    expect(yield* server.requests).toEqual([]);

    const loading = yield* Effect.forkChild(notes.loadMore);
    yield* reply('noteHistory', { result: [note(9, 'New'), note(1, 'Old')], next: 'AQ==' });
    yield* Fiber.join(loading);
    const [first] = (yield* data()).notesData.items;
    const { noteId } = first!.note;
    const corrected = draft('Corrected');
    const result = (yield* data()).notesData.items.map((item) => item.note).reverse();
    yield* notes.setEdit(noteId, corrected);
    const saving = yield* Effect.forkChild(Effect.flip(notes.saveEdit(noteId)));
    yield* fail('putNote');
    yield* answerPollsExceptLast(reply('noteHistory', { result, next: 'AQ==' }));
    expect(saving.pollUnsafe()).toBeUndefined();
    yield* reply('noteHistory', { result, next: 'AQ==' });
    expect(yield* Fiber.join(saving)).toMatchObject({ message: 'lost' });
    yield* push({ __tpe: 'NoteLinkedToTask', noteId, taskId: 'task' as TaskId });
    expect((yield* data()).notesData.edits.get(noteId)).toEqual(corrected);
    const again = yield* Effect.forkChild(notes.saveEdit(noteId));
    yield* server.settle;
    yield* notes.setEdit(noteId, draft('Corrected twice')); // typed while the note is being saved
    expect((yield* reply('putNote')).slice(3)).toEqual([noteId, 'task', noteContent('Corrected')]);
    yield* Fiber.join(again);
    const { items, edits } = (yield* data()).notesData;
    expect(items[0]).toMatchObject({ note: { content: noteContent('Corrected') } });
    expect(edits.get(noteId)).toEqual(draft('Corrected twice'));

    yield* notes.setEdit(noteId, draft('Corrected twice '));
    const unconfirmed = yield* Effect.forkChild(notes.saveEdit(noteId));
    yield* fail('putNote');
    const withoutBlank = { ...first!.note, content: noteContent('Corrected twice') }; // as the server may store it
    yield* reply('noteHistory', { result: [withoutBlank] });
    yield* Fiber.join(unconfirmed);
    expect((yield* data()).notesData.edits.size).toBe(0);

    yield* notes.setEdit(noteId, draft('Corrected\ntwice'));
    const notSaved = yield* Effect.forkChild(Effect.flip(notes.saveEdit(noteId)));
    yield* fail('putNote');
    yield* answerPollsExceptLast(reply('noteHistory', { result: [withoutBlank] }));
    yield* reply('noteHistory', { result: [withoutBlank] });
    yield* Fiber.join(notSaved);
    expect((yield* data()).notesData.edits.get(noteId)).toEqual(draft('Corrected\ntwice'));
  }),
);

check('lets users edit their own notes until a check finds them over two hours old', ({ open, reply, data }) =>
  Effect.gen(function* () {
    yield* TestClock.setTime(200 * 60_000);
    const { notes } = yield* open();
    yield* Effect.forkChild(notes.loadMore);
    yield* reply('noteHistory', { result: [note(195, 'his', bob), note(190, 'new'), note(79, 'old')] });
    const editable = Effect.map(data(), ({ notesData }) => notesData.items.map(({ editable }) => editable));
    expect(yield* editable).toEqual([false, true, false]);
    yield* TestClock.adjust('119 minutes');
    expect(yield* editable).toEqual([false, true, false]);
    yield* TestClock.adjust('1 minute');
    expect(yield* editable).toEqual([false, false, false]);
  }),
);

check('adds a pushed note to search results only if it matches', (given) =>
  Effect.gen(function* () {
    const { open, push, reply, data } = given;
    const { notes } = yield* open();
    yield* notes.setSearchText('tea');
    yield* Effect.forkChild(notes.loadMore);
    const found = note(50, 'tea');
    expect((yield* reply('noteHistory', { result: [found], next: 'AQ==' }))[2]).toEqual({
      query: { search: { text: 'tea' } },
      count: 50,
    });
    for (const pushed of [note(60, 'coffee'), note(61, 'More Tea'), note(40, 'old tea')]) {
      yield* push({ __tpe: 'NoteUpdated', note: pushed, localId: pushed.noteId });
    }
    const texts = Effect.map(data(), ({ notesData }) =>
      notesData.items.map(({ note: { content } }) => content.__tpe === 'TextNote' && content.textContent.content),
    );
    expect(yield* texts).toEqual(['tea', 'More Tea']);
    yield* push({ __tpe: 'NoteUpdated', note: { ...found, content: noteContent('milk') }, localId: found.noteId });
    expect(yield* texts).toEqual(['More Tea']);
  }),
);

check('sends notes in order, and drops queued ones when another user signs in', (given) =>
  Effect.gen(function* () {
    const { service, open, requests, reply, fail } = given;
    const { notes } = yield* open();
    for (const text of ['One', 'Two', 'Three']) yield* notes.createNote(noteContent(text));
    expect(yield* requests).toEqual(['createTextNote']);
    yield* reply('createTextNote', note(1, '').noteId);
    expect(yield* requests).toEqual(['createTextNote']);
    yield* service.reset;
    yield* fail('createTextNote');
    expect(yield* requests).toEqual([]);
  }),
);

check('keeps a contact open while it has unsent notes or a draft', (given) =>
  Effect.gen(function* () {
    const { service, open, data, dataOf, reply, fail } = given;
    const { notes } = yield* open();
    yield* notes.createNote({ __tpe: 'FileNote', fileContent: stored });
    yield* fail('createFileNote', 'no', 'Refused');
    yield* reply('noteHistory', { result: [] });
    yield* service.closeContact(abId, eva.id);
    const [{ id }] = (yield* data()).notesData.pending as [OutgoingMessage];
    yield* notes.change((clientNotes) => UnsentMessagesSyntax.sendAgain(clientNotes, id));
    const sent = yield* reply('createFileNote', note(1, '').noteId);
    expect(sent).toEqual([eva.id, abId, id, { __tpe: 'FileNote', fileContent: stored }]);
    yield* notes.change((clientNotes) => UnsentMessagesSyntax.updateDraft(clientNotes, 'Call back on'));
    yield* service.closeContact(abId, eva.id);
    expect((yield* data()).notesData.draft).toBe('Call back on');
    yield* notes.createNote(noteContent('Hi')); // does not change the draft
    yield* reply('createTextNote', note(2, '').noteId);
    expect((yield* data()).notesData.draft).toBe('Call back on');
    yield* notes.send(() => new Set());
    yield* reply('createTextNote', note(3, '').noteId);
    yield* service.closeContact(abId, eva.id);
    expect(yield* dataOf(eva.id)).toBeUndefined();
  }),
);

check('stores an unsaved change of a note and keeps its contact open, but not if its editor was only opened', (given) =>
  Effect.gen(function* () {
    const { service, open, dataOf, reply } = given;
    const { notes } = yield* open();
    const loading = yield* Effect.forkChild(notes.loadMore);
    const stored = note(1, 'Call back');
    yield* reply('noteHistory', { result: [stored] });
    yield* Fiber.join(loading);
    for (const [text, isChanged] of [
      ['Call back on', true],
      ['Call back', false],
    ] as const) {
      yield* notes.setEdit(stored.noteId, draft(text));
      expect(service.getUnsavedInput()).toHaveLength(isChanged ? 1 : 0);
      yield* service.closeContact(abId, eva.id);
      expect((yield* dataOf(eva.id)) !== undefined).toBe(isChanged);
    }
  }),
);

check('shows a saved contact as saved, even if it is closed before its push arrives', (given) =>
  Effect.gen(function* () {
    const { service, open, reply } = given;
    const { contactOps } = yield* open();
    const list = yield* service.contactList(abId);
    for (const { loadMore } of [list, yield* service.transferList(abId)]) {
      yield* Effect.forkChild(loadMore);
      yield* reply('queryContacts', { result: [eva] });
    }
    yield* contactOps.beginEdit;
    yield* contactOps.modifyEditState((edit) => withTexts(edit, { nameText: 'Eva Brown' }));
    yield* Effect.forkChild(contactOps.saveEdit);
    yield* reply('updateContact');
    yield* service.closeContact(abId, eva.id);
    expect(list.findLoaded(eva.id)?.tpe).toMatchObject({ firstName: 'Eva', lastName: 'Brown' });
    yield* list.remove(eva.id);
    expect((yield* service.getContact(abId, eva.id))?.tpe).toMatchObject({ firstName: 'Eva', lastName: 'Brown' });

    const draft = yield* service.newContact(abId, '+420777123456' as E164);
    const creating = yield* Effect.forkChild(service.createContact(abId, draft));
    yield* reply('createContact', person('Adam'));
    yield* service.closeContact(abId, (yield* Fiber.join(creating))!);
    expect(list.findLoaded('Adam' as ContactId)).toBeDefined();
  }),
);

check('applies pushed changes to the loaded tasks of a contact', ({ service, open, reply, data }) =>
  Effect.gen(function* () {
    const { taskHistory } = yield* open();
    const apply = (id: string, due: number) => service.refreshTaskHistory(task(id, due), abId, eva.id);
    const ids = Effect.map(data(), ({ taskHistoryData }) => taskHistoryData.items.map(({ id }) => id).join(''));
    yield* Effect.forkChild(taskHistory.loadMore);
    yield* reply('taskHistory', { result: [task('c', 30), task('b', 20)], next: 'AQ==' });
    yield* apply('a', 10); // due before the loaded tasks, so not added
    yield* apply('d', 25);
    expect(yield* ids).toBe('bdc');
    yield* apply('c', 10);
    expect(yield* ids).toBe('cbd');
    yield* service.removeFromTaskHistory('d' as TaskId, abId, eva.id);
    expect(yield* ids).toBe('cb');

    yield* taskHistory.setSearchText('tea');
    yield* Effect.forkChild(taskHistory.loadMore);
    const [, , query] = yield* reply('taskHistory', { result: [task('b', 20)] });
    expect(query).toEqual({ query: { fullText: 'tea', withRelated: false }, count: 50 });
    yield* apply('e', 40);
    expect(yield* ids).toBe('b');
  }),
);

check('reloads the tasks of a contact when its relations change', ({ open, push, reply, data, requests }) =>
  Effect.gen(function* () {
    const { taskHistory } = yield* open();
    const change = (field: FieldUpdate) => Effect.forkChild(push({ __tpe: 'Field', field }));
    yield* change({ __tpe: 'RelationUpdated', relations: new Set() });
    expect(yield* requests).toEqual([]); // no reload, as the tasks were never loaded
    yield* Effect.forkChild(taskHistory.loadMore);
    yield* reply('taskHistory', { result: [] });
    yield* change({ __tpe: 'LanguageUpdated' });
    expect(yield* requests).toEqual([]);
    yield* change({ __tpe: 'RelationUpdated', relations: new Set(['firm' as ContactId]) });
    yield* reply('taskHistory', { result: [{ id: 'a', due: { due: 1 } }] });
    expect((yield* data()).taskHistoryData.items).toHaveLength(1);
  }),
);

check('adds the names of other contacts to the history if they can be loaded', ({ open, reply, fail, data }) =>
  Effect.gen(function* () {
    const { history } = yield* open();
    const [jan, old] = [person('Jan'), person('Old', { deactivated: { __tpe: 'Merged' } as never })];
    const entry = (minute: number, R: object) => [note(minute, '').noteId, { R }, ann];
    const anonymous = { __tpe: 'Anonymous', phone: true };
    yield* Effect.forkChild(history.loadMore);
    yield* reply('contactUpdateHistory', {
      result: [
        entry(4, { __tpe: 'UpdateContactType', current: anonymous, next: { ...anonymous, phone: false } }),
        entry(3, { __tpe: 'Split', from: eva.id, contactId: jan.id }),
        entry(2, { __tpe: 'UpdateContactRelation', remove: new Set([jan.id]), add: new Set() }),
        entry(1, { __tpe: 'Merge', target: eva.id, contacts: new Set([jan.id, old.id]) }),
        entry(0, { __tpe: 'UpdateContactRelation', remove: new Set(), add: new Set([jan.id, old.id]) }),
      ],
    });
    expect((yield* reply('getContact', jan))[0]).toBe(jan.id);
    yield* fail('getContacts', 'Broken', 'Broken'); // requests all related contacts at once, then one by one
    expect((yield* reply('getContacts', [eva, jan, old]))[1]).toBe('Merged');
    yield* reply('getContacts', [jan]);
    yield* fail('getContacts', 'Broken', 'Broken');
    const { items, pages } = (yield* data()).historyData;
    expect(pages.__tpe).toBe('Complete');
    expect(items.map(([, what]) => 'R' in what && what.R)).toMatchObject([
      { removeLabels: [], addLabels: [['Jan', jan.id]] },
      {
        displayTarget: 'Eva',
        displayContacts: [
          ['Jan', jan.id],
          ['Old', undefined],
        ],
      },
      { removeLabels: [['Jan', jan.id]], addLabels: [] },
      { label: 'Jan' },
    ]);
  }),
);

check('reloads the history once more after several changes during a reload', ({ open, reply, push, requests, data }) =>
  Effect.gen(function* () {
    const { history } = yield* open();
    yield* Effect.forkChild(history.loadMore);
    yield* reply('contactUpdateHistory', { result: [] });
    for (const street of ['Long 1', 'Long 2', 'Long 3']) {
      yield* Effect.forkChild(push({ __tpe: 'Field', field: { __tpe: 'AddressUpdated', address: { street } } }));
    }
    expect(yield* requests).toEqual(['contactUpdateHistory']);
    expect((yield* data()).contact.address?.street).toBe('Long 3');
    yield* reply('contactUpdateHistory', { result: [] });
    yield* reply('contactUpdateHistory', { result: [] });
    expect(yield* requests).toEqual([]);
  }),
);

check('returns merged contacts under the requested ids', ({ service, reply, requests }) =>
  Effect.gen(function* () {
    expect(yield* service.getContacts(abId, [])).toEqual([]);
    expect(yield* requests).toEqual([]);
    const [merged, unknown] = ['merged', 'unknown'] as ContactId[] as [ContactId, ContactId];
    const jan = person('Jan', { merged: new Set([merged]) });
    const finding = yield* Effect.forkChild(service.getContacts(abId, [merged, unknown, eva.id]));
    yield* reply('getContacts', [eva, jan]);
    expect(yield* Fiber.join(finding)).toEqual([{ ...jan, id: merged }, eva]);
  }),
);
