import { mapValues, put } from '../../core/change';
import { type Failures, pause } from '../../core/pause';
import { isRefusal, type RequestFailure } from '../../core/RequestFailure';
import type { SourceRef } from '../../core/SourceRef';
import { startForGood } from '../../core/work';
import { Effect } from '../../effect';
import type { ContactContentUpdate } from '../../messages/addressbook/ContactContentUpdate';
import * as PartialContactUpdateSyntax from '../../messages/addressbook/PartialContactUpdateSyntax';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactQuery } from '../../messages/contact/ContactQuery';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId, E164, TaskId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { getIdNow } from '../../platform/IdSource';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import type { OutgoingFiles } from '../files/OutgoingFiles';
import type { LoggedUserRef } from '../LoggedUser';
import { makeOpened } from '../Opened';
import type { Outbox } from '../outbox/sendWaiting';
import * as WrittenSyntax from '../outbox/WrittenSyntax';
import type { ClientNotes } from './ClientNotes';
import {
  type AddressBookData,
  type ContactData,
  type ContactKey,
  contactData,
  contactKey,
  hasUnsent,
  keyOf,
  noContacts,
  openedContact,
  type WrittenOnContact,
  withChanged,
  withContact,
  withoutContact,
  withWritten,
  writtenOn,
} from './ContactData';
import { type ContactListOps, callableContacts, makeContactListOps } from './ContactListOps';
import { type ContactService, makeContactService } from './ContactService';
import { makeContactWatch } from './ContactWatch';
import { fromContact, newPhone, remaining } from './EditState';

interface Options {
  readonly routing: AddressBookRouting;
  readonly loggedUser: LoggedUserRef;
  readonly files: Pick<OutgoingFiles, 'send' | 'remove'>;
}

const gone: RequestFailure = { reason: 'Overtaken', message: 'There is no such contact' };

/** The contacts that screens have opened, kept current by pushes, and the lists in which contacts are found. */
export const makeAddressBookService = ({ routing, loggedUser, files }: Options) => {
  const opened = makeOpened<ContactKey, AddressBookData, ContactService>(noContacts, withoutContact);
  const { state } = opened;
  const lists = new Map<AddressBookId, ContactListOps>();
  /** A list in which somebody is chosen. It begins anew after each reset. */
  const makeChoice = (initial?: ContactQuery) => {
    let list: ContactListOps | undefined;
    return {
      now: () => list,
      open: (abId: AddressBookId) =>
        Effect.sync(() => {
          list ??= makeList(abId, initial);
          return list;
        }),
      reset: Effect.sync(() => {
        list = undefined;
      }),
    };
  };
  const [search, transfer] = [makeChoice(), makeChoice(callableContacts)];

  const watch = makeContactWatch({
    routing,
    loggedUser,
    opened: () => opened.all().filter(({ contact }) => !contact.now()?.editState?.isNew),
    take: (abId, contact) =>
      applyContentUpdate({ abId, contactId: contact.id, update: { __tpe: 'FullDetail', contact } }),
    lose: ({ abId, contactId, contact }) =>
      Effect.gen(function* () {
        const data = contact.now();
        if (!data || writtenOn(abId, data)) return; // what was written there can still be read
        const key = contactKey(abId, contactId);
        for (const id of [data.contact.id, ...data.contact.merged]) seen.delete(contactKey(abId, id));
        for (const list of [lists.get(abId), search.now(), transfer.now()])
          if (list) yield* list.remove(data.contact.id);
        yield* opened.close(key);
        yield* failedWith(key, gone);
      }),
  });

  /** For what was saved here: its push may be late, or not come at all once the contact is left. */
  const showInList = (abId: AddressBookId, saved: Contact) => lists.get(abId)?.applyContact(saved) ?? Effect.void;

  const open = (abId: AddressBookId, data: ContactData) => {
    const contactId = data.contact.id;
    const key = contactKey(abId, contactId);
    return opened.open(key, {
      enter: (all) => withContact(all, key, data),
      make: () => {
        const contact: SourceRef<ContactData | undefined> = state.focus(
          ({ contacts }) => (opened.get(key) === service ? contacts.get(key) : undefined),
          (all, next) => (next ? withContact(all, key, next) : all),
        );
        const service: ContactService = makeContactService({
          abId,
          contactId,
          contact,
          loggedUser,
          files,
          routing,
          reread: Effect.suspend(() => watch.reread([service])),
          showSaved: (saved) => showInList(abId, saved),
        });
        return service;
      },
      begin: ({ notes }) => Effect.andThen(watch.update, notes.watchEditWindow),
    });
  };

  /** Those that were opened or named in rows, as they were then: a merged one as what it became a part of. */
  const seen = new Map<ContactKey, Contact>();
  const remember = (abId: AddressBookId, contact: Contact) => {
    for (const id of [contact.id, ...contact.merged]) seen.set(contactKey(abId, id), contact);
  };
  /** What is known of a contact already, lest the user waits for it. */
  const known = (abId: AddressBookId, contactId: ContactId) => {
    const contact =
      lists.get(abId)?.find(contactId) ?? search.now()?.find(contactId) ?? seen.get(contactKey(abId, contactId));
    return contact?.deactivated?.__tpe === 'Merged' ? undefined : contact;
  };
  /** The answer for a merged contact is the one that it became part of. */
  const read = (abId: AddressBookId, contactId: ContactId) =>
    Effect.gen(function* () {
      const active = yield* routing.getContact(contactId, abId, 'plain');
      return active ?? (yield* routing.getContact(contactId, abId, 'Deactivated')) ?? (yield* Effect.fail(gone));
    });
  const failedWith = (key: ContactKey, failure?: RequestFailure) =>
    state.part('failures').update((failures) => put(failures, key, failure));

  const openContact = (abId: AddressBookId, contactId: ContactId): Effect.Effect<ContactService | undefined> =>
    Effect.suspend(() => {
      const key = keyOf(state.now(), abId, contactId);
      const found = Effect.gen(function* () {
        const contact = known(abId, contactId) ?? (yield* read(abId, contactId));
        yield* failedWith(key);
        return yield* open(abId, contactData(contact));
      });
      let failures: Failures | undefined;
      const load: Effect.Effect<ContactService | undefined> = opened.load(
        key,
        Effect.catch(found, (failure) => {
          const isAwaited = () => state.now().failures.get(key) === failure; // not closed, nor asked for by somebody else
          const again = Effect.flatMap(pause(failures), (counted) => {
            failures = counted;
            return isAwaited() ? load : Effect.void;
          });
          const later = startForGood(again, 'Failed to open a contact');
          return Effect.as(
            Effect.andThen(failedWith(key, failure), isRefusal(failure) ? Effect.void : later),
            undefined,
          );
        }),
      );
      return state.now().failures.has(key) ? Effect.andThen(failedWith(key), load) : load;
    });

  /** For pushes: nobody waits for a contact that is not opened. */
  const ifOpened = (
    abId: AddressBookId,
    contactId: ContactId,
    work: (service: ContactService) => Effect.Effect<unknown>,
  ) =>
    Effect.suspend(() => {
      const services = opened.all().filter((service) => service.abId === abId && service.idNow() === contactId);
      return Effect.forEach(services, work, { discard: true });
    });

  const changeContact = (
    { abId, idNow, contact }: ContactService,
    by: (stored: Contact) => Contact,
    inList: (list: ContactListOps) => Effect.Effect<void>,
  ) =>
    Effect.gen(function* () {
      const before = idNow();
      yield* contact.update((data) => data && withChanged(data, by(data.contact)));
      const changed = contact.now()?.contact;
      if (changed) remember(abId, changed);
      const list = lists.get(abId);
      if (list) yield* inList(list);
      if (idNow() !== before) yield* watch.update; // it was merged into another
    });

  const applyContentUpdate = ({ abId, contactId, update }: ContactContentUpdate) =>
    ifOpened(abId, contactId, (service) => {
      switch (update.__tpe) {
        case 'NoteUpdated':
          return service.notes.applyNoteUpdated(update.note, update.localId);
        case 'NoteLinkedToTask':
          return service.notes.linkToTask(update.noteId, update.taskId);
        case 'TaskUpdated':
          return service.taskHistory.applyTask(update.task);
        case 'Field':
          return Effect.andThen(
            changeContact(
              service,
              (contact) => PartialContactUpdateSyntax.applyTo(update.field, contact),
              (list) => list.applyFieldUpdate(contactId, update.field),
            ),
            Effect.forEach([service.history, service.taskHistory], (list) => list.fieldChanged(update.field), {
              concurrency: 'unbounded',
            }),
          );
        case 'FullDetail':
          return changeContact(
            service,
            () => update.contact,
            (list) => list.applyContact(update.contact),
          );
      }
    });

  const makeList = (abId: AddressBookId, initial?: ContactQuery) =>
    makeContactListOps({ abId, loggedUser, routing, initial });

  const notesOf = (key: ContactKey) => opened.get(key)!.notes;
  const outbox: Outbox<ContactKey, ClientNotes> = {
    source: state.source,
    all: () => mapValues(state.now().contacts, ({ notesData }) => notesData),
    change: (key, by) => notesOf(key).change(by),
    send: (key, copy) => notesOf(key).deliver(copy),
    look: (key) => notesOf(key).look,
  };

  return {
    /** The opened contacts, each under its `contactKey`. */
    source: state.source,
    /** The notes written there. */
    outbox,
    /** What the user has written on contacts, and the server does not have yet. */
    written: (): readonly WrittenOnContact[] =>
      opened.all().flatMap(({ abId, contact }) => {
        const data = contact.now();
        return (data && writtenOn(abId, data)) ?? [];
      }),
    /** Opens the contacts again on which something was written before the app, or another window, was closed. */
    giveBack: (written: readonly WrittenOnContact[]) =>
      Effect.forEach(
        written,
        (one) => {
          const service = opened.get(contactKey(one.abId, one.contact.id));
          return service
            ? service.notes.change((notes) => WrittenSyntax.add(notes, ...one.notes.pending))
            : open(one.abId, withWritten(one));
        },
        { discard: true },
      ),
    openContact,
    /** What an opened contact is called by now, in the form too. */
    nameOf: (abId: AddressBookId, contactId: ContactId) => {
      const data = openedContact(state.now(), abId, contactId);
      return data && ContactSyntax.displayName(data.editState?.contact ?? data.contact);
    },
    contactOps: (abId: AddressBookId, contactId: ContactId) =>
      Effect.map(openContact(abId, contactId), (service) => service?.contactOps),
    /** For a screen that has gone. The contact stays while it is shown elsewhere, and with it what is not sent yet. */
    closeContact: (abId: AddressBookId, contactId: ContactId, shown: readonly ContactId[] = []) =>
      Effect.gen(function* () {
        const list = yield* state.get;
        const key = keyOf(list, abId, contactId);
        const data = list.contacts.get(key);
        if ((data && hasUnsent(data)) || shown.some((other) => keyOf(list, abId, other) === key)) return;
        yield* opened.close(key);
        yield* watch.update;
      }),

    /** Makes a contact that exists only here until `createContact`. The number is what it was searched for by. */
    newContact: (abId: AddressBookId, number?: E164) =>
      Effect.gen(function* () {
        const blank = ContactSyntax.blankContact((yield* getIdNow) as ContactId);
        const contact = number === undefined ? blank : { ...blank, phoneNumbers: [{ ...newPhone, phone: number }] };
        yield* open(abId, contactData(contact, fromContact(contact, true)));
        return contact.id;
      }),
    /** For a form that has gone, whether its contact was made or not. */
    discardNewContact: (abId: AddressBookId, newId: ContactId) => opened.close(contactKey(abId, newId)),
    /** Whether what was changed in a contact is just being sent. */
    isSaving: (abId: AddressBookId, contactId: ContactId) =>
      opened.get(contactKey(abId, contactId))?.contact.now()?.editState?.progress?.__tpe === 'InProgress',
    /** Opens the contact that the server made of the new one, which stays as it is. A failure stands in its edit. */
    createContact: (abId: AddressBookId, newId: ContactId) =>
      Effect.gen(function* () {
        const draft = opened.get(contactKey(abId, newId));
        const made = draft && (yield* draft.contactOps.create);
        if (!made) return undefined;
        const [sent, { saved, created }] = made;
        const edit = draft.contact.now()?.editState;
        if (edit) {
          const { contactOps } = yield* open(abId, contactData(created, remaining(edit, saved, created)));
          yield* showInList(abId, created);
          if (saved !== sent) yield* Effect.ignore(contactOps.saveEdit); // changed after a try that did succeed
        }
        return created.id;
      }),

    getContact: (abId: AddressBookId, contactId: ContactId) =>
      Effect.gen(function* () {
        const service = yield* openContact(abId, contactId);
        return service && (yield* service.contact.get)?.contact;
      }),
    /**
     * In the order of the ids. A contact that was merged stands under the id by which it was asked for. Whom the service
     * does not know or refuses to show is left out; any other failure is worth another try.
     */
    getContacts: (abId: AddressBookId, ids: Iterable<ContactId>) =>
      Effect.gen(function* () {
        const wanted = [...ids];
        if (wanted.length === 0) return [];
        const found = yield* Effect.catch(routing.getContacts(abId, 'plain', wanted), (failure) =>
          isRefusal(failure) ? Effect.succeed([]) : Effect.fail(failure),
        );
        for (const contact of found) remember(abId, contact);
        const known = new Map(found.flatMap((contact) => [...contact.merged].map((id) => [id, { ...contact, id }])));
        for (const contact of found) known.set(contact.id, contact);
        return wanted.flatMap((id) => known.get(id) ?? []);
      }),
    /** The address book's one list, which keeps its search and filters. */
    contactList: (abId: AddressBookId) =>
      Effect.sync(() => {
        const list = lists.get(abId) ?? makeList(abId);
        lists.set(abId, list);
        return list;
      }),
    /** The list of the contact picker, until `resetSearchList`. */
    searchList: search.open,
    resetSearchList: search.reset,
    /** The list of those to whom a call can go, until `resetTransferList`. */
    transferList: transfer.open,
    resetTransferList: transfer.reset,

    applyContentUpdate,
    refreshTaskHistory: (task: ClientUserTask, abId: AddressBookId, contactId: ContactId) =>
      ifOpened(abId, contactId, ({ taskHistory }) => taskHistory.applyTask(task)),
    removeFromTaskHistory: (taskId: TaskId, abId: AddressBookId, contactId: ContactId) =>
      ifOpened(abId, contactId, ({ taskHistory }) => taskHistory.removeTask(taskId)),
    /** For each new push connection, once its id is with the logged user. What it may have missed is read again. */
    monitorContacts: watch.restart,
    /** For the moment at which somebody else signs in. */
    reset: Effect.gen(function* () {
      lists.clear();
      seen.clear();
      yield* search.reset;
      yield* transfer.reset;
      yield* watch.reset;
      yield* opened.reset;
    }),
  };
};
export type AddressBookService = ReturnType<typeof makeAddressBookService>;
