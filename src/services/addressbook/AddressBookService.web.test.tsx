import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { ccId } from '../../../standin/company/configuration';
import { type Phone, runWithTestClock, startPhone, until } from '../../../test/phone';
import { silenceConsole } from '../../../test/silenceConsole';
import { completePages } from '../../core/Pages';
import { Effect, Fiber } from '../../effect';
import type { NoteContent } from '../../messages/addressbook/NoteContent';
import * as NoteContentSyntax from '../../messages/addressbook/NoteContentSyntax';
import type { ContactAddress } from '../../messages/contact/ContactAddress';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import * as UnsentMessagesSyntax from '../outbox/UnsentMessagesSyntax';
import type { StoredNote } from './ClientNotes';
import { type ContactData, contactKey } from './ContactData';
import type { ContactEditOps } from './ContactEditOps';

silenceConsole();

const find = ({ routing }: Phone, fullText: string) =>
  Effect.map(
    routing.addressBook.queryContacts(ccId, { query: { ...ContactQuerySyntax.empty, fullText }, count: 9 }),
    ({ result }) => result,
  );

/** The phones of two colleagues, and a contact that both can open. */
const setUp = Effect.gen(function* () {
  const ann = yield* startPhone('ann', { fresh: true });
  const jana = yield* startPhone('jana', { beside: ann.server });
  const [{ id }] = yield* find(ann, 'whitfield') as Effect.Effect<readonly [ContactData['contact']]>;
  const open = ({ addressBook }: Phone) => Effect.map(addressBook.openContact(ccId, id), (service) => service!);
  return {
    ann,
    jana,
    id,
    open,
    /** Opens the contact on both phones, and waits until both receive its changes. */
    openAll: Effect.gen(function* () {
      const opened = [yield* open(ann), yield* open(jana)] as const;
      for (const { getRequests } of [ann, jana]) {
        yield* until(async () => expect(await Effect.runPromise(getRequests(/include=Merged/))).not.toEqual([]));
      }
      return opened;
    }),
    dataOn: ({ addressBook }: Phone) => {
      const { next } = Effect.runSync(addressBook.source.subscribe);
      return Effect.runSync(next).contacts.get(contactKey(ccId, id))!;
    },
    /** The contact on the server. Matches any version, because fields are pushed without the new version. */
    stored: Effect.map(ann.routing.addressBook.getContact(id, ccId, 'plain'), (found) => ({
      ...found!,
      version: expect.anything(),
    })),
  };
});

const noteContent = (content: string): NoteContent => ({
  __tpe: 'TextNote',
  textContent: { content, isPrivate: false },
  hashTags: new Set(),
});
const textOf = ({ note }: StoredNote) => NoteContentSyntax.textOf(note.content);

const type = ({ beginEdit, modifyEditState }: ContactEditOps, part: Partial<ContactAddress>) =>
  Effect.andThen(
    beginEdit,
    modifyEditState((edit) => {
      const address = { street: '', ...edit.contact.address, ...part };
      return { ...edit, contact: { ...edit.contact, address } };
    }),
  );

test('shares one request among ten callers, and shows an edit that is newer than the response', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, jana, id, open, dataOn, stored } = yield* setUp;
      yield* jana.simulateFault({ path: `^/contact/${id}`, fault: 'held' });
      const asking = yield* Effect.forEach(Array.from({ length: 10 }), () => Effect.forkChild(open(jana)));
      const { contactOps } = yield* open(ann);
      yield* until(async () => expect(await Effect.runPromise(jana.getRequests(/GET \/contact\//))).toHaveLength(1));

      const [first] = (yield* stored).phoneNumbers;
      yield* contactOps.beginEdit;
      yield* contactOps.phones.put(1, first!);
      yield* contactOps.phones.remove(0);
      yield* contactOps.emails.put(9, { tpe: { __tpe: 'Work' }, email: 'Petr@example.com' });
      yield* contactOps.saveEdit;
      yield* jana.release;
      for (const fiber of asking) yield* Fiber.join(fiber);

      const now = yield* stored;
      expect(now).toMatchObject({ phoneNumbers: [first], emails: [{}, { email: 'petr@example.com' }] });
      yield* until(() => expect([ann, jana].map((phone) => dataOn(phone).contact)).toEqual([now, now]));
      expect(dataOn(ann)).not.toHaveProperty('editState');
      expect(yield* jana.getRequests(/GET \/contact\//)).toHaveLength(1);
    }),
  ));

test('saves an edit despite a lost response, a server error and a conflict with a colleague', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, jana, openAll, dataOn, stored } = yield* setUp;
      const [{ contactOps }, { contactOps: janas }] = yield* openAll;
      const update = '^/contact/update/';

      yield* ann.simulateFault({ path: update, fault: 'lost' });
      yield* type(contactOps, { street: 'Dlouhá 1' });
      yield* contactOps.saveEdit;
      expect(dataOn(ann)).not.toHaveProperty('editState');

      yield* ann.simulateFault({ path: update, fault: { status: 500 } });
      yield* type(contactOps, { city: 'Brno' });
      yield* Effect.ignore(contactOps.saveEdit);
      expect(dataOn(ann).editState).toMatchObject({
        contact: { address: { city: 'Brno' } },
        progress: { __tpe: 'Failed', failure: { reason: 'Broken' } },
      });

      // Jana changes the same address while Ann's push connection is cut.
      yield* Effect.promise(ann.server.cutSockets);
      yield* type(janas, { zip: '602 00' });
      yield* janas.saveEdit;
      expect(yield* Effect.flip(contactOps.saveEdit)).toMatchObject({ reason: 'Overtaken' });
      yield* contactOps.saveEdit;
      expect(dataOn(ann)).not.toHaveProperty('editState');
      const { address } = yield* stored;
      expect(address).toMatchObject({ street: 'Dlouhá 1', city: 'Brno', zip: '602 00' });
      yield* until(() => expect([ann, jana].map((phone) => dataOn(phone).contact.address)).toEqual([address, address]));
    }),
  ));

test('receives changes to a reopened contact even if the server was slow to end the earlier subscription', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, jana, id, open, openAll, dataOn } = yield* setUp;
      const [, { contactOps: janas }] = yield* openAll;
      const subscriptionRequests = ann.getRequests(/monitor\/$/);
      const untilRequestCount = (times: number) =>
        Effect.repeat(Effect.andThen(TestClock.adjust('1 second'), subscriptionRequests), {
          until: ({ length }) => length >= times,
        });
      yield* ann.simulateFault({ path: '/contact/stream/.*/monitor/$', fault: 'slow' });
      yield* ann.addressBook.closeContact(ccId, id);
      yield* until(async () => expect(await Effect.runPromise(subscriptionRequests)).toHaveLength(2));
      // Ann's app receives a message, which shows that the connection is alive. Otherwise the app would reconnect.
      const room = { __tpe: 'UserPrivateRoom', from: jana.session.userId, to: ann.session.userId } as const;
      yield* jana.session.chats.sendContent(room, { __tpe: 'ClientTextContent', content: 'Hello', isPrivate: false });
      yield* until(() => expect(ann.session.state.now().messaging.privateUnread.has(jana.session.userId)).toBe(true));
      yield* untilRequestCount(3); // the app has given up on the slow request and retries it
      yield* open(ann);
      yield* untilRequestCount(4);
      yield* ann.release;
      yield* until(() => expect(dataOn(ann)).toBeDefined());
      const { connectionId } = ann.session.state.now();
      yield* untilRequestCount(5);
      yield* type(janas, { street: 'Dlouhá 7' });
      yield* janas.saveEdit;
      yield* until(() => expect(dataOn(ann).contact.address?.street).toBe('Dlouhá 7'));
      expect(ann.session.state.now().connectionId).toBe(connectionId); // a reconnect would renew the subscription
    }),
  ));

test('creates a contact only once if the response is lost', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const { addressBook } = ann;
      const create = Effect.gen(function* () {
        const draft = yield* addressBook.newContact(ccId);
        const ops = (yield* addressBook.contactOps(ccId, draft))!;
        yield* ops.phones.put(9, { tpe: { __tpe: 'Mobile' }, phone: '601 999 888' });
        yield* ops.modifyEditState((edit) => ({ ...edit, nameText: 'Olga Malá' }));
        yield* ops.togglePerson;
        return yield* addressBook.createContact(ccId, draft);
      });
      yield* ann.simulateFault({ path: '^/contact/create/', fault: 'lost' });
      const id = yield* create;
      expect(yield* find(ann, 'olga mala')).toMatchObject([{ id, phoneNumbers: [{ phone: '+420601999888' }] }]);
    }),
  ));

test('shows each note once to both colleagues, despite lost responses and server errors', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, jana, openAll, dataOn } = yield* setUp;
      const [{ notes }, { notes: janas }] = yield* openAll;
      const both = (...expected: readonly string[]) =>
        until(() => {
          for (const phone of [ann, jana]) {
            const { items, pending, pages } = dataOn(phone).notesData;
            expect(pages.__tpe).not.toBe('Loading');
            expect({ texts: items.slice(before).map(textOf), pending }).toEqual({ texts: expected, pending: [] });
          }
        });
      yield* notes.loadMore;
      yield* until(() => expect(dataOn(ann).notesData.pages).toEqual(completePages));
      const before = dataOn(ann).notesData.items.length;

      // The server creates Jana's page of notes before Ann's new note, but the page arrives after the note.
      yield* jana.simulateFault({ path: '/history/notes', fault: 'held' });
      const loading = yield* Effect.forkChild(janas.loadMore);
      yield* until(async () => expect(await Effect.runPromise(jana.getRequests(/\/history\/notes/))).toHaveLength(1));
      yield* ann.simulateFault({ path: '/note/', fault: 'lost' });
      yield* notes.createNote(noteContent('Hi'));
      yield* jana.release;
      yield* Fiber.join(loading);
      yield* both('Hi');

      yield* ann.simulateFault({ path: '/note/', fault: { status: 500 } });
      yield* notes.createNote(noteContent('Closed on Monday'));
      const failed = () => dataOn(ann).notesData.pending[0]!;
      yield* until(() => expect(failed().refusal?.message).toContain('500'));
      yield* notes.change((written) => UnsentMessagesSyntax.sendAgain(written, failed().id));
      yield* both('Hi', 'Closed on Monday');

      const { noteId } = dataOn(ann).notesData.items[before]!.note;
      yield* ann.simulateFault({ path: '/note/', fault: { status: 500 } });
      yield* notes.setEdit(noteId, { text: 'Hello', hashTags: new Set() });
      expect(yield* Effect.flip(notes.saveEdit(noteId))).toMatchObject({ reason: 'Broken' });
      expect(dataOn(ann).notesData.edits.get(noteId)?.text).toBe('Hello');
      yield* ann.simulateFault({ path: '/note/', fault: 'lost' });
      yield* notes.saveEdit(noteId);
      expect(dataOn(ann).notesData.edits.size).toBe(0);
      yield* both('Hello', 'Closed on Monday');
    }),
  ));

test('after a reconnect, loads missed changes and shows each missed note only once', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { jana, openAll, dataOn } = yield* setUp;
      const [{ contactOps, notes }, { notes: janas }] = yield* openAll;
      yield* janas.loadMore;
      yield* until(() => expect(dataOn(jana).notesData.pages).toEqual(completePages));
      const before = dataOn(jana).notesData.items.length;

      yield* Effect.promise(jana.server.cutSockets);
      yield* jana.simulateFault({ path: '/note/', fault: 'lost', times: 3 });
      yield* janas.createNote(noteContent('From Jana'));
      yield* until(async () => expect(await Effect.runPromise(jana.getRequests(/\/note\//))).toHaveLength(3));
      yield* notes.createNote(noteContent('From Ann'));
      yield* type(contactOps, { city: 'Brno' });
      yield* contactOps.saveEdit;
      expect(dataOn(jana).contact.address?.city).not.toBe('Brno');

      yield* TestClock.adjust('5 seconds');
      yield* until(() => {
        const { contact, notesData } = dataOn(jana);
        expect(contact.address?.city).toBe('Brno');
        expect(notesData.items.slice(before).map(textOf)).toEqual(['From Jana', 'From Ann']);
        expect(notesData.pending).toEqual([]);
      });
    }),
  ));

test('ends all requests on sign-out, and keeps unsaved input until it is saved after the next sign-in', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, openAll, dataOn } = yield* setUp;
      const [{ contactOps, notes }] = yield* openAll;
      const [other] = yield* find(ann, 'krejcarova');
      yield* type(contactOps, { city: 'Brno' });
      yield* Effect.promise(ann.server.cutSockets);
      // A browser runs at most six requests at the same time.
      const work: readonly Effect.Effect<unknown>[] = [
        ...[Effect.ignore(contactOps.saveEdit), notes.createNote(noteContent('Hi')), notes.loadMore],
        ann.addressBook.openContact(ccId, other!.id),
      ];
      const sent = (yield* ann.getRequests(/ \/contact\//)).length;
      yield* ann.simulateFault({ path: '^/contact/', fault: 'never', times: work.length });
      const fibers = yield* Effect.forEach(work, (one) => Effect.forkChild(one));
      yield* until(async () => {
        expect(await Effect.runPromise(ann.getRequests(/ \/contact\//))).toHaveLength(sent + work.length);
      });

      yield* ann.session.signOut;
      yield* TestClock.adjust('3 seconds');
      for (const fiber of fibers) yield* Fiber.join(fiber);
      const { notesData, editState } = dataOn(ann);
      expect(notesData).toMatchObject({ pages: { __tpe: 'Failed' }, pending: [{}] });
      expect(editState?.progress?.__tpe).toBe('Failed');

      yield* ann.startSession;
      yield* notes.loadMore;
      yield* contactOps.saveEdit;
      yield* until(() => {
        const { contact, notesData: now } = dataOn(ann);
        expect(now.pending).toEqual([]);
        expect(now.items.filter((item) => textOf(item) === 'Hi')).toHaveLength(1);
        expect(contact.address?.city).toBe('Brno');
      });
      expect(dataOn(ann)).not.toHaveProperty('editState');
    }),
  ));
