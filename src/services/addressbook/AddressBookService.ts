import { makePagingService } from '../../core/QueryPagingService';
import type { RequestFailure } from '../../core/RequestFailure';
import { makeSourceRef, type SourceRef } from '../../core/SourceRef';
import { startIn } from '../../core/work';
import { Deferred, Effect, Equal, Exit, Ref, Result, Scope, Semaphore } from '../../effect';
import type { ContactContentUpdate } from '../../messages/addressbook/ContactContentUpdate';
import { applyTo } from '../../messages/addressbook/PartialContactUpdateSyntax';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactQuery } from '../../messages/contact/ContactQuery';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import { blankContact } from '../../messages/contact/ContactSyntax';
import type { CreateContact } from '../../messages/contact/CreateContact';
import type { AddressBookId, ContactId, TaskId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { getIdNow } from '../../platform/IdSource';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import type { FileUploadService } from '../FileUploadService';
import type { LoggedUserRef } from '../LoggedUser';
import {
  type AddressBookData,
  type ContactData,
  type ContactKey,
  contactData,
  contactKey,
  hasUnsent,
  type SelectedTab,
  withContact,
  withoutContact,
} from './ContactData';
import { type ContactListOps, makeContactListOps } from './ContactListOps';
import { type ContactService, makeContactService } from './ContactService';
import { diffUpdates, type EditState, fromContact, remaining } from './EditState';

interface Options {
  readonly routing: AddressBookRouting;
  readonly loggedUser: LoggedUserRef;
  readonly files: Pick<FileUploadService, 'upload' | 'cancelUpload'>;
}
interface Opened extends ContactService {
  /** False for a new contact that the server does not have yet. */
  readonly isStored: boolean;
  readonly scope: Scope.Closeable;
}

const createRequest = ({ phoneNumbers, emails, ...contact }: Contact): CreateContact => ({
  ...contact,
  phoneNumbers: phoneNumbers.map(({ tpe, phone }) => [tpe, phone]),
  emails: emails.map(({ tpe, email }) => [tpe, email]),
});

/** The contacts that screens have opened, kept current by pushes, and the lists in which contacts are found. */
export const makeAddressBookService = ({ routing, loggedUser, files }: Options) => {
  const state = makeSourceRef<AddressBookData>({ contacts: new Map() });
  const opened = new Map<ContactKey, Opened>();
  const loads = new Map<ContactKey, Deferred.Deferred<Opened | undefined>>();
  const lists = new Map<AddressBookId, ContactListOps>();
  let searchList: ContactListOps | undefined;
  /** Ends when somebody else signs in, with all that is opened or being opened. */
  let session = Scope.makeUnsafe();

  /** What the server answers, or nothing if the request failed. */
  const answered = <A>(request: Effect.Effect<A, RequestFailure>): Effect.Effect<A | undefined> =>
    Effect.catch(request, ({ message: error }) =>
      Effect.as(
        state.update((held) => ({ ...held, error })),
        undefined,
      ),
    );

  /** The contacts whose changes the server pushes. */
  let watched: ReadonlySet<Opened> = new Set();
  /** Then the next who asks for a contact tries again. */
  let watchFailed = false;
  let watching = Semaphore.makeUnsafe(1);
  /** Tells the server whose changes to push, unless it knows. Yields those that are new to it. */
  const tellWatched = Effect.gen(function* () {
    watchFailed = false;
    const { connectionId } = yield* Ref.get(loggedUser);
    const wanted = new Set([...opened.values()].filter(({ isStored }) => isStored));
    const added = [...wanted].filter((service) => !watched.has(service));
    if (!connectionId || (added.length === 0 && wanted.size === watched.size)) return [];
    const contacts = new Set([...wanted].map(({ abId, contactId }) => [abId, contactId] as const));
    const isTold = yield* answered(Effect.as(routing.monitorContacts(connectionId, { contacts }), true));
    if ((yield* Ref.get(loggedUser)).connectionId !== connectionId) return [];
    watchFailed = !isTold;
    if (!isTold) return [];
    watched = wanted;
    return added;
  });
  /** One request at a time, lest an older one arrives last. What had changed before is read afterwards. */
  const watch: Effect.Effect<void> = Effect.gen(function* () {
    const added = yield* Effect.suspend(() => watching.withPermit(tellWatched));
    if (yield* catchUp(added)) return;
    watchFailed = true;
    watched = new Set([...watched].filter((service) => !added.includes(service)));
  });

  const open = (abId: AddressBookId, data: ContactData) =>
    Effect.gen(function* () {
      const contactId = data.contact.id;
      const key = contactKey(abId, contactId);
      const held = opened.get(key);
      if (held) return held;
      const contact: SourceRef<ContactData | undefined> = state.focus(
        ({ contacts }) => (opened.get(key) === service ? contacts.get(key) : undefined),
        (all, next) => (next ? withContact(all, key, next) : all),
      );
      const service: Opened = {
        ...makeContactService({
          ...{ abId, contactId, contact, loggedUser, files, routing },
          reread: Effect.suspend(() => reread(abId, [contactId])),
        }),
        isStored: !data.editState?.isNew,
        scope: Scope.forkUnsafe(session),
      };
      opened.set(key, service);
      yield* state.update((all) => withContact(all, key, data));
      yield* startIn(service.scope, service.notes.watchEditWindow, 'Failed to follow the age of notes');
      if (service.isStored) yield* startIn(session, watch, 'Failed to watch contacts');
      return service;
    });
  const close = (key: ContactKey) =>
    Effect.suspend(() => {
      const service = opened.get(key);
      opened.delete(key);
      const forget = state.update((all) => withoutContact(all, key));
      return service ? Effect.andThen(forget, Scope.close(service.scope, Exit.void)) : forget;
    });

  const load = (abId: AddressBookId, contactId: ContactId) =>
    Effect.gen(function* () {
      // The answer for a merged contact is the one that it became part of.
      const contact = yield* answered(
        Effect.flatMap(routing.getContact(contactId, abId, 'plain'), (found) =>
          found ? Effect.succeed(found) : routing.getContact(contactId, abId, 'Deactivated'),
        ),
      );
      return contact && (yield* open(abId, contactData(contact)));
    });
  /** Those who ask while the contact is being loaded wait for that one load, and none of them can end it. */
  const openContact = (abId: AddressBookId, contactId: ContactId): Effect.Effect<ContactService | undefined> =>
    Effect.suspend(() => {
      const key = contactKey(abId, contactId);
      const service = opened.get(key);
      if (service)
        return Effect.as(watchFailed ? startIn(session, watch, 'Failed to watch contacts') : Effect.void, service);
      const running = loads.get(key);
      if (running) return Deferred.await(running);
      const result = Deferred.makeUnsafe<Opened | undefined>();
      loads.set(key, result);
      const run = Effect.onExit(load(abId, contactId), (exit) => {
        if (loads.get(key) === result) loads.delete(key);
        return Deferred.succeed(result, Exit.isSuccess(exit) ? exit.value : undefined);
      });
      return Effect.andThen(startIn(session, run, 'Failed to open a contact'), Deferred.await(result));
    });
  const opening =
    <A>(pick: (service: ContactService) => A) =>
    (abId: AddressBookId, contactId: ContactId): Effect.Effect<A | undefined> =>
      Effect.map(openContact(abId, contactId), (service) => service && pick(service));

  /** For pushes: nobody waits for a contact that is not opened. */
  const ifOpened = (
    abId: AddressBookId,
    contactId: ContactId,
    work: (service: ContactService) => Effect.Effect<unknown>,
  ) =>
    Effect.suspend(() => {
      const service = opened.get(contactKey(abId, contactId));
      return service ? Effect.asVoid(work(service)) : Effect.void;
    });
  const ifListed = (abId: AddressBookId, work: (list: ContactListOps) => Effect.Effect<void>) =>
    Effect.suspend(() => {
      const list = lists.get(abId);
      return list ? work(list) : Effect.void;
    });

  const applyContentUpdate = ({ abId, contactId, update }: ContactContentUpdate) =>
    ifOpened(abId, contactId, ({ contact, notes, taskHistory }) => {
      switch (update.__tpe) {
        case 'NoteUpdated':
          return notes.applyNoteUpdated(update.note, update.localId);
        case 'NoteLinkedToTask':
          return notes.linkToTask(update.noteId, update.taskId);
        case 'TaskUpdated':
          return taskHistory.applyTask(update.task);
        case 'Field':
          return Effect.andThen(
            contact.update((held) => held && { ...held, contact: applyTo(update.field, held.contact) }),
            ifListed(abId, (list) => list.applyFieldUpdate(contactId, update.field)),
          );
        case 'FullDetail':
          return Effect.andThen(
            contact.update((held) => held && { ...held, contact: update.contact }),
            ifListed(abId, (list) => list.applyContact(update.contact)),
          );
      }
    });

  /**
   * Reads contacts again whose changes may have been missed, and yields whether it could. The answer for one that
   * changes meanwhile may be old.
   */
  const reread = (abId: AddressBookId, ids: readonly ContactId[]): Effect.Effect<boolean> =>
    Effect.gen(function* () {
      const before = (yield* state.get).contacts;
      const found = yield* answered(routing.getContacts(abId, 'Merged', ids));
      if (!found) return false;
      const { contacts } = yield* state.get;
      const changed: ContactId[] = [];
      for (const contact of found) {
        const key = contactKey(abId, contact.id);
        if (contacts.get(key)?.contact !== before.get(key)?.contact) changed.push(contact.id);
        else yield* applyContentUpdate({ abId, contactId: contact.id, update: { __tpe: 'FullDetail', contact } });
      }
      return changed.length === 0 || (yield* reread(abId, changed));
    });
  const catchUp = (services: readonly Opened[]): Effect.Effect<boolean> =>
    Effect.gen(function* () {
      for (const abId of new Set(services.map((service) => service.abId))) {
        const ids = services.filter((service) => service.abId === abId).map(({ contactId }) => contactId);
        if (!(yield* reread(abId, ids))) return false;
      }
      const refreshes = services.flatMap(({ notes, taskHistory }) => [notes.refresh, taskHistory.refresh]);
      yield* Effect.all(refreshes, { concurrency: 4, discard: true });
      return true;
    });

  /** When a creation fails, only its answer may have been lost. Trying again would make a second contact. */
  const findCreated = (abId: AddressBookId, sent: EditState) => {
    const { tpe, phoneNumbers, emails } = sent.contact;
    const fullText = phoneNumbers[0]?.phone ?? emails[0]?.email ?? sent.nameText;
    const search = routing.queryContacts(abId, { query: { ...ContactQuerySyntax.empty, fullText }, count: 30 });
    return Effect.map(answered(search), (page) =>
      page?.result.find((found) => Equal.equals(found.tpe, tpe) && diffUpdates(sent, found).length === 0),
    );
  };

  const makeList = (abId: AddressBookId) => makeContactListOps({ abId, loggedUser, routing });

  return {
    /** The opened contacts, each under its `contactKey`. */
    source: state.source,
    openContact,
    /** The id under which the contact is held: another one if it was merged. */
    contactId: opening((service) => service.contactId),
    notes: opening((service) => service.notes),
    history: opening((service) => service.history),
    taskHistory: opening((service) => service.taskHistory),
    contactOps: opening((service) => service.contactOps),
    setSelectedTab: (abId: AddressBookId, contactId: ContactId, selectedTab: SelectedTab) =>
      Effect.gen(function* () {
        const service = yield* openContact(abId, contactId);
        if (service) yield* service.contact.update((held) => held && { ...held, selectedTab });
        return service !== undefined;
      }),
    /** For when no screen shows the contact any more. One with something unsent stays, or that would be lost. */
    closeContact: (abId: AddressBookId, contactId: ContactId) =>
      Effect.gen(function* () {
        const key = contactKey(abId, contactId);
        const data = (yield* state.get).contacts.get(key);
        if (data && hasUnsent(data)) return;
        yield* close(key);
        yield* startIn(session, watch, 'Failed to watch contacts');
      }),

    /** Makes a contact that exists only here until `createContact`. */
    newContact: (abId: AddressBookId) =>
      Effect.gen(function* () {
        const contact = blankContact((yield* getIdNow) as ContactId);
        yield* open(abId, contactData(contact, fromContact(contact, true)));
        return contact.id;
      }),
    /** Puts the contact that the server made in the place of the new one. After a failure that stays, with the reason. */
    createContact: (abId: AddressBookId, newId: ContactId) =>
      Effect.gen(function* () {
        const key = contactKey(abId, newId);
        const service = opened.get(key);
        const sent = service && (yield* service.contactOps.submit(true));
        if (!sent) return undefined;
        const answer = yield* Effect.result(routing.createContact(abId, createRequest(sent.contact)));
        const created = Result.isSuccess(answer) ? answer.success : yield* findCreated(abId, sent);
        if (!created) {
          const reason = Result.isFailure(answer)
            ? answer.failure.message
            : 'Unexpected failure while creating contact';
          yield* service.contactOps.fail(reason);
          return undefined;
        }
        const edit = (yield* service.contact.get)?.editState;
        if (edit) {
          yield* open(abId, contactData(created, remaining(edit, sent, created.id)));
          yield* close(key);
        }
        return created.id;
      }),

    getContact: (abId: AddressBookId, contactId: ContactId) =>
      Effect.gen(function* () {
        const service = yield* openContact(abId, contactId);
        return service && (yield* service.contact.get)?.contact;
      }),
    /** In the order of the ids. A contact that was merged stands under the id by which it was asked for. */
    getContacts: (abId: AddressBookId, ids: Iterable<ContactId>) =>
      Effect.gen(function* () {
        const wanted = [...ids];
        if (wanted.length === 0) return [];
        const found = (yield* answered(routing.getContacts(abId, 'plain', wanted))) ?? [];
        const known = new Map(found.flatMap((contact) => [...contact.merged].map((id) => [id, { ...contact, id }])));
        for (const contact of found) known.set(contact.id, contact);
        return wanted.flatMap((id) => known.get(id) ?? []);
      }),
    queryContacts: (abId: AddressBookId, query: ContactQuery, count: number) =>
      makePagingService((page) => routing.queryContacts(abId, page), count, query),
    /** The address book's one list, which keeps its search and filters. */
    contactList: (abId: AddressBookId) =>
      Effect.sync(() => {
        const list = lists.get(abId) ?? makeList(abId);
        lists.set(abId, list);
        return list;
      }),
    /** The list of the contact picker, until `resetSearchList`. */
    searchList: (abId: AddressBookId) =>
      Effect.sync(() => {
        searchList ??= makeList(abId);
        return searchList;
      }),
    resetSearchList: Effect.sync(() => {
      searchList = undefined;
    }),

    applyContentUpdate,
    refreshTaskHistory: (task: ClientUserTask, abId: AddressBookId, contactId: ContactId) =>
      ifOpened(abId, contactId, ({ taskHistory }) => taskHistory.applyTask(task)),
    removeFromTaskHistory: (taskId: TaskId, abId: AddressBookId, contactId: ContactId) =>
      ifOpened(abId, contactId, ({ taskHistory }) => taskHistory.removeTask(taskId)),
    /** For each new push connection, once its id is with the logged user. What it may have missed is read again. */
    monitorContacts: Effect.suspend(() => {
      watched = new Set();
      watching = Semaphore.makeUnsafe(1); // requests for the connection before do not matter any more
      return startIn(session, watch, 'Failed to watch contacts');
    }),
    /** For the moment at which somebody else signs in. */
    reset: Effect.suspend(() => {
      const ended = session;
      session = Scope.makeUnsafe();
      for (const held of [opened, loads, lists]) held.clear();
      searchList = undefined;
      return Effect.andThen(state.set({ contacts: new Map() }), Scope.close(ended, Exit.void));
    }),
  };
};
export type AddressBookService = ReturnType<typeof makeAddressBookService>;
