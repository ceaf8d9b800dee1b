import { mapValues, withEntry } from '../../core/change';
import { pauseBeforeRetry, type RetryState } from '../../core/pause';
import { isRefusal, type RequestFailure } from '../../core/RequestFailure';
import type { SourceRef } from '../../core/SourceRef';
import { startUnscoped } from '../../core/work';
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
import { makeOpenItems } from '../OpenItems';
import type { Outbox } from '../outbox/sendPendingMessages';
import * as UnsentMessagesSyntax from '../outbox/UnsentMessagesSyntax';
import type { ClientNotes } from './ClientNotes';
import {
  type AddressBookData,
  type ContactData,
  type ContactKey,
  contactData,
  contactKey,
  findContactKey,
  findOpenContact,
  fromUnsavedInput,
  hasUnsentInput,
  noContacts,
  replaceContact,
  toUnsavedInput,
  type UnsavedContactInput,
  withContact,
  withoutContact,
} from './ContactData';
import { type ContactListOps, callableContacts, makeContactListOps } from './ContactListOps';
import { type ContactService, makeContactService } from './ContactService';
import { makeContactWatch } from './ContactWatch';
import { fromContact, newPhone, toRemainingEdit } from './EditState';

interface Options {
  readonly routing: AddressBookRouting;
  readonly loggedUser: LoggedUserRef;
  readonly files: Pick<OutgoingFiles, 'send' | 'remove'>;
}

const contactNotFound: RequestFailure = { reason: 'Overtaken', message: 'There is no such contact' };

/** Holds the contacts that screens have open, kept up to date by push messages, and the contact lists. */
export const makeAddressBookService = ({ routing, loggedUser, files }: Options) => {
  const opened = makeOpenItems<ContactKey, AddressBookData, ContactService>(noContacts, withoutContact);
  const { state } = opened;
  const lists = new Map<AddressBookId, ContactListOps>();
  /** The contact list of a picker. After `reset`, the next visit starts with a fresh list. */
  const makePickerList = (initial?: ContactQuery) => {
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
  const [contactPicker, transferPicker] = [makePickerList(), makePickerList(callableContacts)];

  const watch = makeContactWatch({
    routing,
    loggedUser,
    getOpenContacts: () => opened.allOperations().filter(({ contact }) => !contact.now()?.editState?.isNew),
    storeContact: (abId, contact) =>
      applyContentUpdate({ abId, contactId: contact.id, update: { __tpe: 'FullDetail', contact } }),
    onContactMissing: ({ abId, contactId, contact }) =>
      Effect.gen(function* () {
        const data = contact.now();
        if (!data || toUnsavedInput(abId, data)) return; // keeps what the user has written
        const key = contactKey(abId, contactId);
        for (const id of [data.contact.id, ...data.contact.merged]) loadedContacts.delete(contactKey(abId, id));
        for (const list of [lists.get(abId), contactPicker.now(), transferPicker.now()])
          if (list) yield* list.remove(data.contact.id);
        yield* opened.close(key);
        yield* setFailure(key, contactNotFound);
      }),
  });

  /** Shows a saved contact in the list at once, since its push may be late, or missing after the contact was closed. */
  const showInList = (abId: AddressBookId, saved: Contact) => lists.get(abId)?.applyContact(saved) ?? Effect.void;

  const openLoaded = (abId: AddressBookId, data: ContactData) => {
    const contactId = data.contact.id;
    const key = contactKey(abId, contactId);
    return opened.open(key, {
      addToState: (all) => withContact(all, key, data),
      makeOperations: () => {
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
          reloadContact: Effect.suspend(() => watch.reloadContacts([service])),
          showSaved: (saved) => showInList(abId, saved),
        });
        return service;
      },
      keepUpToDate: ({ notes }) => Effect.andThen(watch.update, notes.watchEditWindow),
    });
  };

  /** Contacts that were loaded before and can open at once. Merged ids lead to the contact they were merged into. */
  const loadedContacts = new Map<ContactKey, Contact>();
  const rememberContact = (abId: AddressBookId, contact: Contact) => {
    for (const id of [contact.id, ...contact.merged]) loadedContacts.set(contactKey(abId, id), contact);
  };
  /** Finds a contact that was loaded before, so that the user need not wait for a request. */
  const findLoadedContact = (abId: AddressBookId, contactId: ContactId) => {
    const contact =
      lists.get(abId)?.findLoaded(contactId) ??
      contactPicker.now()?.findLoaded(contactId) ??
      loadedContacts.get(contactKey(abId, contactId));
    return contact?.deactivated?.__tpe === 'Merged' ? undefined : contact;
  };
  /** Loads an active or deactivated contact. For a merged id, the server returns the contact it was merged into. */
  const loadContact = (abId: AddressBookId, contactId: ContactId) =>
    Effect.gen(function* () {
      const active = yield* routing.getContact(contactId, abId, 'plain');
      return (
        active ?? (yield* routing.getContact(contactId, abId, 'Deactivated')) ?? (yield* Effect.fail(contactNotFound))
      );
    });
  const setFailure = (key: ContactKey, failure?: RequestFailure) =>
    state.part('failures').update((failures) => withEntry(failures, key, failure));

  const openContact = (abId: AddressBookId, contactId: ContactId): Effect.Effect<ContactService | undefined> =>
    Effect.suspend(() => {
      const key = findContactKey(state.now(), abId, contactId);
      const loadAndOpen = Effect.gen(function* () {
        const contact = findLoadedContact(abId, contactId) ?? (yield* loadContact(abId, contactId));
        yield* setFailure(key);
        return yield* openLoaded(abId, contactData(contact));
      });
      let failures: RetryState | undefined;
      const load: Effect.Effect<ContactService | undefined> = opened.load(
        key,
        Effect.catch(loadAndOpen, (failure) => {
          const isAwaited = () => state.now().failures.get(key) === failure; // neither closed nor requested again
          const again = Effect.flatMap(pauseBeforeRetry(failures), (counted) => {
            failures = counted;
            return isAwaited() ? load : Effect.void;
          });
          const later = startUnscoped(again, 'Failed to open a contact');
          return Effect.as(
            Effect.andThen(setFailure(key, failure), isRefusal(failure) ? Effect.void : later),
            undefined,
          );
        }),
      );
      return state.now().failures.has(key) ? Effect.andThen(setFailure(key), load) : load;
    });

  /** Applies a push message to a contact, or ignores it if the contact is not open. */
  const updateIfOpen = (
    abId: AddressBookId,
    contactId: ContactId,
    work: (service: ContactService) => Effect.Effect<unknown>,
  ) =>
    Effect.suspend(() => {
      const services = opened
        .allOperations()
        .filter((service) => service.abId === abId && service.idNow() === contactId);
      return Effect.forEach(services, work, { discard: true });
    });

  const changeContact = (
    { abId, idNow, contact }: ContactService,
    by: (stored: Contact) => Contact,
    inList: (list: ContactListOps) => Effect.Effect<void>,
  ) =>
    Effect.gen(function* () {
      const before = idNow();
      yield* contact.update((data) => data && replaceContact(data, by(data.contact)));
      const changed = contact.now()?.contact;
      if (changed) rememberContact(abId, changed);
      const list = lists.get(abId);
      if (list) yield* inList(list);
      if (idNow() !== before) yield* watch.update; // merged, so subscribes to the new id
    });

  const applyContentUpdate = ({ abId, contactId, update }: ContactContentUpdate) =>
    updateIfOpen(abId, contactId, (service) => {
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
            Effect.forEach([service.history, service.taskHistory], (list) => list.reloadAfterUpdate(update.field), {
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
    getAll: () => mapValues(state.now().contacts, ({ notesData }) => notesData),
    change: (key, by) => notesOf(key).change(by),
    send: (key, copy) => notesOf(key).sendPendingNote(copy),
    findSentMessages: (key) => notesOf(key).findPendingNotes,
  };

  return {
    /** The open contacts by their `contactKey`, and why others could not be opened. */
    source: state.source,
    /** Tells `sendPendingMessages` how to send the notes of all open contacts. */
    outbox,
    /** The unsent notes and unsaved edits of all open contacts. */
    getUnsavedInput: (): readonly UnsavedContactInput[] =>
      opened.allOperations().flatMap(({ abId, contact }) => {
        const data = contact.now();
        return (data && toUnsavedInput(abId, data)) ?? [];
      }),
    /** Reopens contacts with unsent notes and unsaved edits from before a restart, or from a window that was closed. */
    restoreUnsavedInput: (written: readonly UnsavedContactInput[]) =>
      Effect.forEach(
        written,
        (one) => {
          const service = opened.get(contactKey(one.abId, one.contact.id));
          return service
            ? service.notes.change((notes) => UnsentMessagesSyntax.queueMessages(notes, ...one.notes.pending))
            : openLoaded(one.abId, fromUnsavedInput(one));
        },
        { discard: true },
      ),
    openContact,
    /** The display name of an open contact, as changed in its edit form. */
    nameOf: (abId: AddressBookId, contactId: ContactId) => {
      const data = findOpenContact(state.now(), abId, contactId);
      return data && ContactSyntax.displayName(data.editState?.contact ?? data.contact);
    },
    contactOps: (abId: AddressBookId, contactId: ContactId) =>
      Effect.map(openContact(abId, contactId), (service) => service?.contactOps),
    /** Call it when a contact's screen closes. The contact stays open for other screens, or if something is unsent. */
    closeContact: (abId: AddressBookId, contactId: ContactId, shown: readonly ContactId[] = []) =>
      Effect.gen(function* () {
        const list = yield* state.get;
        const key = findContactKey(list, abId, contactId);
        const data = list.contacts.get(key);
        if ((data && hasUnsentInput(data)) || shown.some((other) => findContactKey(list, abId, other) === key)) return;
        yield* opened.close(key);
        yield* watch.update;
      }),

    /** Opens a new contact, which is not on the server until `createContact`. `number` is its first phone number. */
    newContact: (abId: AddressBookId, number?: E164) =>
      Effect.gen(function* () {
        const blank = ContactSyntax.blankContact((yield* getIdNow) as ContactId);
        const contact = number === undefined ? blank : { ...blank, phoneNumbers: [{ ...newPhone, phone: number }] };
        yield* openLoaded(abId, contactData(contact, fromContact(contact, true)));
        return contact.id;
      }),
    /** Call it when the form of a new contact closes, whether the contact was created or not. */
    discardNewContact: (abId: AddressBookId, newId: ContactId) => opened.close(contactKey(abId, newId)),
    /** Whether the edit of a contact is being saved right now. */
    isSaving: (abId: AddressBookId, contactId: ContactId) =>
      opened.get(contactKey(abId, contactId))?.contact.now()?.editState?.progress?.__tpe === 'InProgress',
    /**
     * Creates a new contact on the server and opens the result. Returns its id, or undefined if the form is not valid.
     * The form stays open until `discardNewContact`, and shows why a request failed.
     */
    createContact: (abId: AddressBookId, newId: ContactId) =>
      Effect.gen(function* () {
        const draft = opened.get(contactKey(abId, newId));
        const made = draft && (yield* draft.contactOps.create);
        if (!made) return undefined;
        const [sent, { saved, created }] = made;
        const edit = draft.contact.now()?.editState;
        if (edit) {
          const { contactOps } = yield* openLoaded(abId, contactData(created, toRemainingEdit(edit, saved, created)));
          yield* showInList(abId, created);
          // If an earlier attempt turned out to have succeeded, saves what was changed since then.
          if (saved !== sent) yield* Effect.ignore(contactOps.saveEdit);
        }
        return created.id;
      }),

    getContact: (abId: AddressBookId, contactId: ContactId) =>
      Effect.gen(function* () {
        const service = yield* openContact(abId, contactId);
        return service && (yield* service.contact.get)?.contact;
      }),
    /**
     * Loads contacts in the order of `ids`. A merged contact has the id by which it was requested. Contacts that are
     * unknown or forbidden are left out. After any other failure, a retry makes sense.
     */
    getContacts: (abId: AddressBookId, ids: Iterable<ContactId>) =>
      Effect.gen(function* () {
        const wanted = [...ids];
        if (wanted.length === 0) return [];
        const found = yield* Effect.catch(routing.getContacts(abId, 'plain', wanted), (failure) =>
          isRefusal(failure) ? Effect.succeed([]) : Effect.fail(failure),
        );
        for (const contact of found) rememberContact(abId, contact);
        const contactsById = new Map(
          found.flatMap((contact) => [...contact.merged].map((id) => [id, { ...contact, id }])),
        );
        for (const contact of found) contactsById.set(contact.id, contact);
        return wanted.flatMap((id) => contactsById.get(id) ?? []);
      }),
    /** The main contact list of an address book, which keeps its search and filters. */
    contactList: (abId: AddressBookId) =>
      Effect.sync(() => {
        const list = lists.get(abId) ?? makeList(abId);
        lists.set(abId, list);
        return list;
      }),
    /** The list of the contact picker. Call `resetSearchList` when the picker closes. */
    searchList: contactPicker.open,
    resetSearchList: contactPicker.reset,
    /** The contacts to whom a call can be transferred. Call `resetTransferList` when the screen closes. */
    transferList: transferPicker.open,
    resetTransferList: transferPicker.reset,

    applyContentUpdate,
    refreshTaskHistory: (task: ClientUserTask, abId: AddressBookId, contactId: ContactId) =>
      updateIfOpen(abId, contactId, ({ taskHistory }) => taskHistory.applyTask(task)),
    removeFromTaskHistory: (taskId: TaskId, abId: AddressBookId, contactId: ContactId) =>
      updateIfOpen(abId, contactId, ({ taskHistory }) => taskHistory.removeTask(taskId)),
    /** Subscribes to and reloads the open contacts. Call it when `loggedUser` has the id of a new push connection. */
    monitorContacts: watch.restart,
    /** Closes all contacts and lists. Call it when another user signs in. */
    reset: Effect.gen(function* () {
      lists.clear();
      loadedContacts.clear();
      yield* contactPicker.reset;
      yield* transferPicker.reset;
      yield* watch.reset;
      yield* opened.reset;
    }),
  };
};
export type AddressBookService = ReturnType<typeof makeAddressBookService>;
