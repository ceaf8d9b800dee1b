import * as TestClock from 'effect/testing/TestClock';
import { v1 } from 'uuid';
import { expect, test } from 'vitest';
import { timestampMillis } from '../../core/Id';
import type { FailureReason, RequestFailure } from '../../core/RequestFailure';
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
import { sendWaiting } from '../outbox/sendWaiting';
import type { Copy } from '../outbox/Written';
import * as WrittenSyntax from '../outbox/WrittenSyntax';
import { makeAddressBookService } from './AddressBookService';
import { contactKey } from './ContactData';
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
/** A note written at a time, in minutes. */
const note = (minute: number, text: string, by = ann): ClientNote => {
  const id = v1({ msecs: minute * 60_000 + 1, nsecs: 0, clockseq: 0 });
  return { noteId: id as string as NoteId, updateId: id as string as NoteRequestId, by, content: noteContent(text) };
};
const stored = { fileName: 'tea.txt', mimeType: 'text/plain', size: 3, fileId: 'file' as FileId };
const task = (id: string, due: number) => ({ id: id as TaskId, due: { due } }) as ClientUserTask;

type Answer = Deferred.Deferred<unknown, RequestFailure>;
type Operation = keyof AddressBookRouting;

/** A server whose answers the test gives, in whatever order it likes. */
const setUp = () => {
  const asked: { readonly name: string; readonly args: readonly unknown[]; readonly answer: Answer }[] = [];
  const routing = new Proxy({} as AddressBookRouting, {
    get:
      (_, name: string) =>
      (...args: readonly unknown[]) =>
        Effect.suspend(() => {
          const answer: Answer = Deferred.makeUnsafe();
          asked.push({ name, args, answer });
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

  /** Lets everybody do what they can do without an answer. */
  const settle = Effect.repeat(Effect.yieldNow, { times: 20 });
  const take = (name: Operation) =>
    Effect.map(settle, () => {
      const at = asked.findIndex((request) => request.name === name);
      if (at === -1) throw new Error(`Nobody asked for ${name}, only for ${asked.map((request) => request.name)}`);
      return asked.splice(at, 1)[0]!;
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
    asked: Effect.map(settle, () => asked.map(({ name }) => name)),
    data: (contact = eva) => Effect.map(dataOf(contact.id), (data) => data!),
    dataOf,
    push: (update: ContactContentUpdateType, contact = eva) =>
      service.applyContentUpdate({ abId, contactId: contact.id, update }),
    /** Opens a contact and registers it for pushes. */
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
/** Answers all looks for what has no answer but the last one. */
const whileItMayArrive = (look: Effect.Effect<unknown, unknown>) =>
  Effect.repeat(Effect.andThen(look, TestClock.adjust('5 seconds')), { times: 11 });
const check = (title: string, steps: (given: SetUp) => Effect.Effect<unknown, unknown>) =>
  test(title, () => {
    const given = setUp();
    const work = Effect.forkChild(sendWaiting(given.service.outbox), { startImmediately: true });
    return Effect.runPromise(Effect.andThen(work, steps(given)).pipe(Effect.provide(TestClock.layer())));
  });

check(
  'all who ask for a contact share one load, which nobody can end for the others',
  ({ service, asked, ...server }) =>
    Effect.gen(function* () {
      const ask = service.getContact(abId, eva.id);
      const asking = yield* Effect.forEach(Array(10).fill(ask) as (typeof ask)[], (one) => Effect.forkChild(one));
      expect(yield* asked).toEqual(['getContact']);
      yield* Fiber.interrupt(asking[0]!);
      yield* server.reply('getContact', eva);
      expect(yield* Fiber.join(asking[9]!)).toEqual(eva);
      const [, { contacts }] = (yield* server.reply('monitorContacts')) as [CxId, { contacts: ReadonlySet<unknown> }];
      expect([...contacts]).toEqual([[abId, eva.id]]);
      yield* server.reply('getContacts', [eva]); // it may have changed before
      expect((yield* service.openContact(abId, eva.id))?.contactId).toBe(eva.id);
      expect(yield* asked).toEqual([]);
    }),
);

check('a contact that cannot be had is asked for again the next time', ({ service, reply, fail, asked, dataNow }) =>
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
    expect((yield* Fiber.join(second))?.contactId).toBe('merged into');
    expect((yield* dataNow).failures.size).toBe(0);
    yield* TestClock.adjust('5 seconds');
    yield* reply('monitorContacts'); // but nobody asks for the contact again
    expect(yield* asked).toEqual(['getContacts']);
  }),
);

check('a contact whose screen waits for it comes by itself, unless the service refuses it', (given) =>
  Effect.gen(function* () {
    const { service, reply, fail, asked, dataOf } = given;
    const [jan, petr] = [person('Jan'), person('Petr')];
    for (const [contact, reason] of [[eva], [jan], [petr, 'Forbidden']] as const) {
      yield* Effect.forkChild(service.openContact(abId, contact.id));
      yield* fail('getContact', 'no', reason);
    }
    yield* service.closeContact(abId, jan.id);
    for (const pause of ['5 seconds', '10 seconds'] as const) {
      yield* TestClock.adjust(pause);
      expect(yield* asked).toEqual(['getContact']);
      yield* fail('getContact');
    }
    yield* TestClock.adjust('20 seconds');
    expect((yield* reply('getContact', eva))[0]).toBe(eva.id);
    expect(yield* dataOf(eva.id)).toBeDefined();
  }),
);

check('a contact that a list knows is there at once, and then as the server has it', (given) =>
  Effect.gen(function* () {
    const { service, reply, data, asked } = given;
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
    expect(yield* asked).toEqual([]);
  }),
);

check('a contact whose name stands in a row opens without a connection, as it was changed last', (given) =>
  Effect.gen(function* () {
    const { service, reply, push, asked } = given;
    const naming = yield* Effect.forkChild(service.getContacts(abId, [eva.id]));
    yield* reply('getContacts', [eva]);
    yield* Fiber.join(naming);
    expect(yield* service.getContact(abId, eva.id)).toEqual(eva);
    const changed = person('Eva', { version: 1n });
    yield* push({ __tpe: 'FullDetail', contact: changed });
    yield* service.closeContact(abId, eva.id);
    expect(yield* service.getContact(abId, eva.id)).toEqual(changed);
    expect(yield* asked).not.toContain('getContact');
  }),
);

check('a contact whose name stands in a row is told to be gone if it is, unless something was written there', (given) =>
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
    while ((yield* given.asked).includes('monitorContacts')) yield* reply('monitorContacts');
    while ((yield* given.asked).includes('getContacts')) yield* reply('getContacts', []);
    while ((yield* given.asked).includes('getContact')) yield* reply('getContact');
    expect(yield* dataOf(eva.id)).toBeUndefined();
    expect((yield* dataNow).failures.get(contactKey(abId, eva.id))).toMatchObject({ reason: 'Overtaken' });
    expect(yield* dataOf(jan.id)).toBeDefined();
  }),
);

check('a listed contact that the service refuses to know is gone, and leaves its list', (given) =>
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
    expect(list.find(eva.id)).toBeUndefined();
  }),
);

check('what the address book has read stays when an older copy of a contact is closed', (given) =>
  Effect.gen(function* () {
    const { service, open, reply } = given;
    yield* open();
    const list = yield* service.contactList(abId);
    yield* Effect.forkChild(list.loadMore);
    yield* reply('queryContacts', { result: [person('Eva', { version: 1n })] });
    yield* service.closeContact(abId, eva.id);
    expect(list.find(eva.id)?.version).toBe(1n);
  }),
);

check('a contact is held once under all its ids, until none of them is shown', ({ service, open, dataOf, asked }) =>
  Effect.gen(function* () {
    const before = 'before' as ContactId;
    yield* open(person('Eva', { merged: new Set([before]) }));
    expect((yield* service.openContact(abId, before))?.contactId).toBe(eva.id);
    yield* service.closeContact(abId, eva.id, [before]);
    expect(yield* asked).toEqual([]);
    expect(yield* dataOf(eva.id)).toBeDefined();
    yield* service.closeContact(abId, before);
    expect(yield* dataOf(eva.id)).toBeUndefined();
  }),
);

check('contacts of whose changes the server could not be told become current by themselves', (given) =>
  Effect.gen(function* () {
    const { service, reply, fail, data, asked } = given;
    const jan = person('Jan');
    yield* Effect.forkChild(service.openContact(abId, eva.id));
    yield* reply('getContact', eva);
    yield* fail('monitorContacts');
    yield* Effect.forkChild(service.openContact(abId, jan.id)); // must not hide that the first is still missing
    yield* reply('getContact', jan);
    expect(yield* asked).toEqual([]);
    yield* TestClock.adjust('5 seconds');
    yield* reply('monitorContacts');
    yield* fail('getContacts');
    yield* TestClock.adjust('10 seconds');
    yield* reply('monitorContacts');
    yield* reply('getContacts', [person('Eva', { version: 1n }), person('Jan', { version: 1n })]);
    expect([(yield* data()).contact.version, (yield* data(jan)).contact.version]).toEqual([1n, 1n]);
    yield* TestClock.adjust('5 seconds');
    expect(yield* asked).toEqual([]);
    yield* TestClock.adjust('1 minute'); // the first list may have arrived late
    const [, { contacts }] = (yield* reply('monitorContacts')) as [CxId, { contacts: ReadonlySet<unknown> }];
    expect(contacts.size).toBe(2);
    yield* reply('getContacts', []);
  }),
);

check('what is written on a merged contact goes to the one that it became', (given) =>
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

    // Nobody told: the contact is found merged when it is read again.
    const older = person('Older');
    yield* open(older);
    const deactivated = { __tpe: 'Merged', by: ann, at: 0, to: jan.id } as const;
    yield* push({ __tpe: 'FullDetail', contact: { ...older, deactivated } }, older);
    yield* reply('monitorContacts');
    yield* reply('getContacts', [jan]);
    expect((yield* dataOf(older.id))?.contact).toEqual(jan);
  }),
);

check('after a new connection opened contacts are read again, and what is pushed meanwhile wins', (given) =>
  Effect.gen(function* () {
    const { service, open, push, reply, data, asked } = given;
    const jan = person('Jan');
    yield* open();
    yield* open(jan);
    yield* service.newContact(abId);
    yield* service.monitorContacts;
    const [, { contacts }] = (yield* reply('monitorContacts')) as [CxId, { contacts: ReadonlySet<unknown> }];
    expect(contacts.size).toBe(2); // not the new one
    yield* push({ __tpe: 'Field', field: { __tpe: 'LanguageUpdated', language: czech } });
    const stale = [person('Eva', { version: 1n }), person('Jan', { version: 1n })];
    expect(yield* reply('getContacts', stale)).toEqual([abId, 'Merged', [eva.id, jan.id]]);
    expect((yield* data(jan)).contact.version).toBe(1n);
    expect((yield* data()).contact.version).toBe(0n);
    expect(yield* reply('getContacts', [person('Eva', { version: 2n })])).toEqual([abId, 'Merged', [eva.id]]);
    expect((yield* data()).contact.version).toBe(2n);
    expect(yield* asked).toEqual([]);
  }),
);

check('after a new connection the notes of a contact are asked for until they are there, or it is closed', (given) =>
  Effect.gen(function* () {
    const { service, open, reply, fail, data, asked } = given;
    const { notes } = yield* open();
    yield* Effect.forkChild(notes.loadMore);
    yield* reply('noteHistory', { result: [note(1, 'Hi')] });
    yield* service.monitorContacts;
    yield* reply('monitorContacts');
    yield* reply('getContacts', [eva]);
    yield* fail('noteHistory');
    expect(yield* asked).toEqual([]);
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
    expect(yield* asked).toEqual([]);
  }),
);

check('a contact that was deactivated while there was no connection is shown so after it', (given) =>
  Effect.gen(function* () {
    const { service, open, reply, data, asked } = given;
    yield* open();
    yield* service.monitorContacts;
    yield* reply('monitorContacts');
    yield* reply('getContacts', []);
    const deactivated = { __tpe: 'Deactivated', by: ann, at: 0, reason: 'Moved' } as const;
    expect(yield* reply('getContact', person('Eva', { deactivated }))).toEqual([eva.id, abId, 'Deactivated']);
    expect((yield* data()).contact.deactivated).toEqual(deactivated);
    expect(yield* asked).toEqual([]);
  }),
);

check('closing a contact ends what belongs to it: late answers do not reach the contact opened anew', (given) =>
  Effect.gen(function* () {
    const { service, open, reply, data, dataOf, settle, asked } = given;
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
    expect(yield* asked).toEqual([]);
  }),
);

check('another user finds nothing, not even what was still being loaded', (given) =>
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

check('a call can go to whoever can be called, also before and after a search', ({ service, reply }) =>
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

check('an edit is saved once, and what is typed meanwhile stays in it', ({ open, reply, fail, data, asked }) =>
  Effect.gen(function* () {
    const { contactOps } = yield* open();
    const street = (text: string) =>
      contactOps.modifyEditState((edit) => ({ ...edit, contact: { ...edit.contact, address: { street: text } } }));
    yield* contactOps.beginEdit;
    yield* contactOps.saveEdit;
    expect(yield* data()).not.toHaveProperty('editState'); // nothing to save
    expect(yield* asked).toEqual([]);

    yield* contactOps.beginEdit;
    yield* street('Dlouhá');
    yield* Effect.forkChild(contactOps.saveEdit);
    yield* fail('updateContact');
    yield* whileItMayArrive(reply('getContacts', [eva]));
    expect((yield* data()).editState?.progress).toEqual({ __tpe: 'InProgress' });
    yield* reply('getContacts', [eva]);
    yield* reply('getContacts', [eva]);
    expect((yield* data()).editState).toMatchObject({
      contact: { address: { street: 'Dlouhá' } },
      progress: { __tpe: 'Failed', failure: { reason: 'NotArrived', message: 'lost' } },
    });

    yield* Effect.forkChild(contactOps.saveEdit);
    yield* Effect.forkChild(contactOps.saveEdit);
    expect(yield* asked).toEqual(['updateContact']);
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

/** A contact with a number, made at a time in minutes. */
const madeAt = (minute: number, phone: string): Contact => ({
  ...ContactSyntax.blankContact(v1({ msecs: minute * 60_000, nsecs: 0 }) as ContactId),
  phoneNumbers: [{ tpe: { __tpe: 'Mobile' }, phone }],
});

check('a new contact stays as typed until the server has made it, and no namesake takes its place', (given) =>
  Effect.gen(function* () {
    const { service, reply, fail, dataNow, dataOf, loggedUser, asked } = given;
    const typed = { tpe: { __tpe: 'Mobile' }, phone: '777 123 456' } as const;
    const draft = yield* service.newContact(abId);
    expect(yield* service.createContact(abId, draft)).toBeUndefined(); // without a number it cannot be saved
    const { contactOps } = (yield* service.openContact(abId, draft))!;
    yield* contactOps.phones.put(9, typed);
    yield* TestClock.setTime(10 * 60_000);
    yield* loggedUser.update((user) => ({ ...user, clockDifference: 10 * 60_000 }));
    const old = madeAt(15, '+420777123456');

    const refused = yield* Effect.forkChild(Effect.flip(service.createContact(abId, draft)));
    yield* fail('createContact', 'There is one', 'Refused');
    expect(yield* Fiber.join(refused)).toMatchObject({ reason: 'Refused' });
    expect((yield* dataOf(draft))?.editState).toMatchObject({
      contact: { phoneNumbers: [{ phone: '+420777123456' }] },
      progress: { __tpe: 'Failed', failure: { message: 'There is one' } },
    });

    for (const [look, reason] of [
      [reply('queryContacts', { result: [old] }), 'NotArrived'],
      [fail('queryContacts'), 'Unanswered'],
    ] as const) {
      const lost = yield* Effect.forkChild(Effect.flip(service.createContact(abId, draft)));
      if ((yield* asked).includes('queryContacts')) yield* reply('queryContacts', { result: [old] });
      yield* fail('createContact');
      yield* whileItMayArrive(look);
      expect(lost.pollUnsafe()).toBeUndefined();
      yield* look;
      expect(yield* Fiber.join(lost)).toMatchObject({ reason });
    }

    const offline = yield* Effect.forkChild(Effect.flip(service.createContact(abId, draft)));
    yield* fail('queryContacts', 'offline', 'NotArrived');
    expect(yield* Fiber.join(offline)).toMatchObject({ reason: 'Unanswered' }); // it may be there

    // It was made all the same. What was typed since is saved too.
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

check('a new contact is recognised though the clock is fast and the service has not told its time', (given) =>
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

check('a number is not added twice when neither the answer nor a look came through', (given) =>
  Effect.gen(function* () {
    const { open, fail, reply, asked, data } = given;
    const { contactOps } = yield* open();
    yield* contactOps.beginEdit;
    yield* contactOps.phones.put(9, { tpe: { __tpe: 'Mobile' }, phone: '+420777123456' });
    const failsToAsk = (reason: FailureReason, told: FailureReason) =>
      Effect.gen(function* () {
        yield* Effect.forkChild(Effect.ignore(contactOps.saveEdit));
        yield* fail('getContacts', 'asked', reason);
        const failure = { reason: told, message: 'asked' };
        expect((yield* data()).editState?.progress).toEqual({ __tpe: 'Failed', failure });
      });
    yield* Effect.forkChild(Effect.ignore(contactOps.saveEdit));
    yield* fail('updateContact', 'offline', 'NotArrived');
    yield* fail('getContacts');
    yield* failsToAsk('Unanswered', 'NotArrived');
    yield* failsToAsk('Forbidden', 'Forbidden');

    yield* Effect.forkChild(Effect.ignore(contactOps.saveEdit));
    yield* reply('getContacts', [eva]);
    yield* fail('updateContact');
    yield* whileItMayArrive(fail('getContacts'));
    yield* fail('getContacts');
    yield* fail('getContacts');
    for (const reason of ['Unanswered', 'NotArrived'] as const) yield* failsToAsk(reason, 'Unanswered'); // the number may be there
    yield* contactOps.cancelEdit;
    yield* contactOps.beginEdit;
    yield* contactOps.phones.put(9, { tpe: { __tpe: 'Mobile' }, phone: '+420777123456' });
    yield* failsToAsk('NotArrived', 'NotArrived'); // of this edit nothing has been sent
    yield* Effect.forkChild(contactOps.saveEdit);
    yield* reply('getContacts', [{ ...eva, phoneNumbers: madeAt(1, '+420777123456').phoneNumbers }]);
    expect(yield* asked).toEqual([]);
    expect((yield* data()).editState).toBeUndefined();
  }),
);

check('a new note is there once, whether the answer or the push comes first, also in a search', (given) =>
  Effect.gen(function* () {
    const { open, push, reply, data, loggedUser } = given;
    const { notes } = yield* open();
    yield* notes.setSearchText('tea');
    yield* loggedUser.update((user) => ({ ...user, clockDifference: 60_000 }));
    for (const pushFirst of [true, false]) {
      yield* notes.createNote(noteContent('Hi'));
      const { id } = (yield* data()).notesData.pending[0]!;
      expect(timestampMillis(id)).toBe(60_000); // all see it as the time of the note
      const stored = { ...note(pushFirst ? 5 : 6, 'Hi'), updateId: id as NoteRequestId };
      const pushed = push({ __tpe: 'NoteUpdated', note: stored, localId: id as NoteId });
      if (pushFirst) yield* pushed;
      yield* reply('createTextNote', stored.noteId);
      if (!pushFirst) yield* pushed;
      const { items, pending } = (yield* data()).notesData;
      expect(pending).toEqual([]);
      expect(items.filter((item) => item.note.noteId === stored.noteId)).toHaveLength(1);
    }
  }),
);

check('a note that was corrected elsewhere keeps its new text when the answer to the first one comes late', (given) =>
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

check('notes that could not be sent or changed keep their text and can be sent again', ({ open, push, ...server }) =>
  Effect.gen(function* () {
    const { reply, fail, data } = server;
    const { notes } = yield* open();
    yield* notes.createNote(noteContent('New'));
    yield* fail('createTextNote', 'no', 'Refused');
    yield* reply('noteHistory', { result: [note(8, 'New')] }); // somebody else's
    const [{ id, refusal }] = (yield* data()).notesData.pending as [Copy];
    expect(refusal?.message).toBe('no');
    yield* notes.change((clientNotes) => WrittenSyntax.sendAgain(clientNotes, id));
    yield* notes.change((clientNotes) => WrittenSyntax.sendAgain(clientNotes, id)); // it is already on its way
    expect((yield* reply('createTextNote', note(9, '').noteId))[2]).toBe(id);
    expect(yield* server.asked).toEqual([]);

    const loading = yield* Effect.forkChild(notes.loadMore);
    yield* reply('noteHistory', { result: [note(9, 'New'), note(1, 'Old')], next: 'AQ==' });
    yield* Fiber.join(loading);
    const [first] = (yield* data()).notesData.items;
    const { noteId } = first!.note;
    const corrected = draft('Corrected');
    const result = (yield* data()).notesData.items.map((item) => item.note).reverse();
    yield* notes.edit(noteId, corrected);
    const saving = yield* Effect.forkChild(Effect.flip(notes.saveEdit(noteId)));
    yield* fail('putNote');
    yield* whileItMayArrive(reply('noteHistory', { result, next: 'AQ==' }));
    expect(saving.pollUnsafe()).toBeUndefined();
    yield* reply('noteHistory', { result, next: 'AQ==' });
    expect(yield* Fiber.join(saving)).toMatchObject({ message: 'lost' });
    yield* push({ __tpe: 'NoteLinkedToTask', noteId, taskId: 'task' as TaskId });
    expect((yield* data()).notesData.edits.get(noteId)).toEqual(corrected);
    const again = yield* Effect.forkChild(notes.saveEdit(noteId));
    yield* server.settle;
    yield* notes.edit(noteId, draft('Corrected twice')); // goes on typing
    expect((yield* reply('putNote')).slice(3)).toEqual([noteId, 'task', noteContent('Corrected')]);
    yield* Fiber.join(again);
    const { items, edits } = (yield* data()).notesData;
    expect(items[0]).toMatchObject({ note: { content: noteContent('Corrected') } });
    expect(edits.get(noteId)).toEqual(draft('Corrected twice'));
  }),
);

check('own notes can be changed for two hours, to the next look at the clock', ({ open, reply, data }) =>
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

check('while notes are searched, a push comes in only with the text, and older ones wait for their page', (given) =>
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

check('notes are sent in their order, and what still waits is not sent for whoever signs in next', (given) =>
  Effect.gen(function* () {
    const { service, open, asked, reply, fail } = given;
    const { notes } = yield* open();
    for (const text of ['One', 'Two', 'Three']) yield* notes.createNote(noteContent(text));
    expect(yield* asked).toEqual(['createTextNote']);
    yield* reply('createTextNote', note(1, '').noteId);
    expect(yield* asked).toEqual(['createTextNote']);
    yield* service.reset;
    yield* fail('createTextNote');
    expect(yield* asked).toEqual([]);
  }),
);

check('what was not sent yet keeps a contact that has been left', (given) =>
  Effect.gen(function* () {
    const { service, open, data, dataOf, reply, fail } = given;
    const { notes } = yield* open();
    yield* notes.createNote({ __tpe: 'FileNote', fileContent: stored });
    yield* fail('createFileNote', 'no', 'Refused');
    yield* reply('noteHistory', { result: [] });
    yield* service.closeContact(abId, eva.id);
    const [{ id }] = (yield* data()).notesData.pending as [Copy];
    yield* notes.change((clientNotes) => WrittenSyntax.sendAgain(clientNotes, id));
    const sent = yield* reply('createFileNote', note(1, '').noteId);
    expect(sent).toEqual([eva.id, abId, id, { __tpe: 'FileNote', fileContent: stored }]);
    yield* notes.change((clientNotes) => WrittenSyntax.type(clientNotes, 'Call back on'));
    yield* service.closeContact(abId, eva.id);
    expect((yield* data()).notesData.draft).toBe('Call back on');
    yield* notes.createNote(noteContent('Hi')); // not what is being written
    yield* reply('createTextNote', note(2, '').noteId);
    expect((yield* data()).notesData.draft).toBe('Call back on');
    yield* notes.send(() => new Set());
    yield* reply('createTextNote', note(3, '').noteId);
    yield* service.closeContact(abId, eva.id);
    expect(yield* dataOf(eva.id)).toBeUndefined();
  }),
);

check('the address book has what was saved in a contact, also if its push comes after that was left', (given) =>
  Effect.gen(function* () {
    const { service, open, reply } = given;
    const { contactOps } = yield* open();
    const list = yield* service.contactList(abId);
    yield* Effect.forkChild(list.loadMore);
    yield* reply('queryContacts', { result: [eva] });
    yield* contactOps.beginEdit;
    yield* contactOps.modifyEditState((edit) => withTexts(edit, { nameText: 'Eva Brown' }));
    yield* Effect.forkChild(contactOps.saveEdit);
    yield* reply('updateContact');
    yield* service.closeContact(abId, eva.id);
    expect(list.find(eva.id)?.tpe).toMatchObject({ firstName: 'Eva', lastName: 'Brown' });

    const draft = yield* service.newContact(abId, '+420777123456' as E164);
    const creating = yield* Effect.forkChild(service.createContact(abId, draft));
    yield* reply('createContact', person('Adam'));
    yield* service.closeContact(abId, (yield* Fiber.join(creating))!);
    expect(list.find('Adam' as ContactId)).toBeDefined();
  }),
);

check('the tasks of a contact follow the pushes within the loaded range', ({ service, open, reply, data }) =>
  Effect.gen(function* () {
    const { taskHistory } = yield* open();
    const apply = (id: string, due: number) => service.refreshTaskHistory(task(id, due), abId, eva.id);
    const ids = Effect.map(data(), ({ taskHistoryData }) => taskHistoryData.items.map(({ id }) => id).join(''));
    yield* Effect.forkChild(taskHistory.loadMore);
    yield* reply('taskHistory', { result: [task('c', 30), task('b', 20)], next: 'AQ==' });
    yield* apply('a', 10); // comes with its page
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

check('the tasks of a contact follow whom it is related to', ({ open, push, reply, data, asked }) =>
  Effect.gen(function* () {
    const { taskHistory } = yield* open();
    const change = (field: FieldUpdate) => Effect.forkChild(push({ __tpe: 'Field', field }));
    yield* change({ __tpe: 'RelationUpdated', relations: new Set() });
    expect(yield* asked).toEqual([]); // nobody has looked at them
    yield* Effect.forkChild(taskHistory.loadMore);
    yield* reply('taskHistory', { result: [] });
    yield* change({ __tpe: 'LanguageUpdated' });
    expect(yield* asked).toEqual([]);
    yield* change({ __tpe: 'RelationUpdated', relations: new Set(['firm' as ContactId]) });
    yield* reply('taskHistory', { result: [{ id: 'a', due: { due: 1 } }] });
    expect((yield* data()).taskHistoryData.items).toHaveLength(1);
  }),
);

check('past changes name the other contacts, as far as these can be had', ({ open, reply, fail, data }) =>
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
    yield* fail('getContacts', 'Broken', 'Broken'); // all relations together, then each by itself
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

check('changes that come while the past ones are read are read together', ({ open, reply, push, asked, data }) =>
  Effect.gen(function* () {
    const { history } = yield* open();
    yield* Effect.forkChild(history.loadMore);
    yield* reply('contactUpdateHistory', { result: [] });
    for (const street of ['Long 1', 'Long 2', 'Long 3']) {
      yield* Effect.forkChild(push({ __tpe: 'Field', field: { __tpe: 'AddressUpdated', address: { street } } }));
    }
    expect(yield* asked).toEqual(['contactUpdateHistory']);
    expect((yield* data()).contact.address?.street).toBe('Long 3');
    yield* reply('contactUpdateHistory', { result: [] });
    yield* reply('contactUpdateHistory', { result: [] });
    expect(yield* asked).toEqual([]);
  }),
);

check('contacts are found under the ids that were asked for', ({ service, reply, asked }) =>
  Effect.gen(function* () {
    expect(yield* service.getContacts(abId, [])).toEqual([]);
    expect(yield* asked).toEqual([]);
    const [merged, unknown] = ['merged', 'unknown'] as ContactId[] as [ContactId, ContactId];
    const jan = person('Jan', { merged: new Set([merged]) });
    const finding = yield* Effect.forkChild(service.getContacts(abId, [merged, unknown, eva.id]));
    yield* reply('getContacts', [eva, jan]);
    expect(yield* Fiber.join(finding)).toEqual([{ ...jan, id: merged }, eva]);
  }),
);
