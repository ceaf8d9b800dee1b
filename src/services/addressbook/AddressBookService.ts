import { mapValues, withEntry } from '../../core/change';
import { pauseBeforeRetry, type RetryState } from '../../core/pause';
import { isRefusal, orIfNotFound, type RequestFailure } from '../../core/RequestFailure';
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
import { failIfNew, isJustCreated, type LoggedUserRef } from '../LoggedUser';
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

type ListKey = AddressBookId | 'search' | 'transfer';

const contactNotFound: RequestFailure = { reason: 'Overtaken', message: 'Contact not found' };

/** Manages contact lists and the contacts that are open on a screen. Push messages keep open contacts up to date. */
export const makeAddressBookService = ({ routing, loggedUser, files }: Options) => {
  const openItems = makeOpenItems<ContactKey, AddressBookData, ContactService>(noContacts, withoutContact);
  const { state } = openItems;
  /** The contact list of each address book, and those of the contact picker and the call transfer. */
  const lists = new Map<ListKey, ContactListOps>();
  const openList = (key: ListKey, abId: AddressBookId, initial?: ContactQuery) =>
    Effect.sync(() => {
      const list = lists.get(key) ?? makeContactListOps({ abId, loggedUser, routing, initial });
      lists.set(key, list);
      return list;
    });
  const forgetList = (key: ListKey) => Effect.sync(() => void lists.delete(key));

  const watch = makeContactWatch({
    routing,
    loggedUser,
    getOpenContacts: () => openItems.allOperations().filter(({ contact }) => !contact.now()?.editState?.isNew),
    storeContact: (abId, contact) =>
      applyContentUpdate({ abId, contactId: contact.id, update: { __tpe: 'FullDetail', contact } }),
    onContactMissing: ({ abId, contactId, contact }) =>
      Effect.gen(function* () {
        const data = contact.now();
        if (!data || toUnsavedInput(abId, data)) return; // unsaved input must not be lost
        if (yield* isJustCreated(loggedUser, data.contact.id)) return;
        const key = contactKey(abId, contactId);
        for (const id of [data.contact.id, ...data.contact.merged]) loadedContacts.delete(contactKey(abId, id));
        for (const list of lists.values()) yield* list.remove(data.contact.id);
        yield* openItems.close(key);
        yield* setFailure(key, contactNotFound);
      }),
  });

  /** `contactId` is the id by which screens look up the contact, which may belong to a merged duplicate. */
  const openLoaded = (abId: AddressBookId, data: ContactData, contactId = data.contact.id) => {
    const key = contactKey(abId, contactId);
    return openItems.open(key, {
      addToState: (all) => withContact(all, key, data),
      makeOperations: () => {
        const contact: SourceRef<ContactData | undefined> = state.focus(
          ({ contacts }) => (openItems.get(key) === service ? contacts.get(key) : undefined),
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
          showSaved: (saved) => showLatest(abId, saved),
        });
        return service;
      },
      keepUpToDate: ({ notes }) => Effect.andThen(watch.update, notes.watchEditWindow),
    });
  };

  /** A cache, so that known contacts open at once. The id of a merged duplicate maps to the remaining contact. */
  const loadedContacts = new Map<ContactKey, Contact>();
  const rememberContact = (abId: AddressBookId, contact: Contact) => {
    for (const id of [contact.id, ...contact.merged]) loadedContacts.set(contactKey(abId, id), contact);
  };
  /**
   * Remembers the latest version of a contact, and shows it in the contact list. Call this also for a saved contact,
   * because the push message may be late, or missing if the contact is closed.
   */
  const showLatest = (abId: AddressBookId, contact: Contact) =>
    Effect.suspend(() => {
      rememberContact(abId, contact);
      return lists.get(abId)?.applyContact(contact) ?? Effect.void;
    });
  /** Finds a contact that was loaded before, so that the user need not wait for a request. */
  const findLoadedContact = (abId: AddressBookId, contactId: ContactId) => {
    const contact =
      lists.get(abId)?.findLoaded(contactId) ?? // first, because changes of open contacts reach only this list
      lists.get('search')?.findLoaded(contactId) ??
      loadedContacts.get(contactKey(abId, contactId));
    return contact?.deactivated?.__tpe === 'Merged' ? undefined : contact;
  };
  /** Loads an active or deactivated contact. For a merged id, the server returns the contact it was merged into. */
  const loadContact = (abId: AddressBookId, contactId: ContactId) =>
    Effect.gen(function* () {
      for (const include of ['plain', 'Deactivated'] as const) {
        const found = yield* orIfNotFound(routing.getContact(contactId, abId, include), undefined);
        if (found) return found;
      }
      yield* failIfNew(loggedUser, contactId);
      return yield* Effect.fail(contactNotFound);
    });
  const setFailure = (key: ContactKey, failure?: RequestFailure) =>
    state.part('failures').update((failures) => withEntry(failures, key, failure));

  const openContact = (abId: AddressBookId, contactId: ContactId): Effect.Effect<ContactService | undefined> =>
    Effect.suspend(() => {
      const key = findContactKey(state.now(), abId, contactId);
      const loadAndOpen = Effect.gen(function* () {
        const contact = findLoadedContact(abId, contactId) ?? (yield* loadContact(abId, contactId));
        yield* setFailure(key);
        return yield* openLoaded(abId, contactData(contact), contactId);
      });
      let failures: RetryState | undefined;
      const load: Effect.Effect<ContactService | undefined> = openItems.load(
        key,
        Effect.catch(loadAndOpen, (failure) => {
          // False once the contact is closed or requested again.
          const isAwaited = () => state.now().failures.get(key) === failure;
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

  /** Applies a change to a contact, or ignores it if the contact is not open. */
  const updateIfOpen = (
    abId: AddressBookId,
    contactId: ContactId,
    work: (service: ContactService) => Effect.Effect<unknown>,
  ) =>
    Effect.suspend(() => {
      const services = openItems
        .allOperations()
        .filter((service) => service.abId === abId && service.getCurrentId() === contactId);
      return Effect.forEach(services, work, { discard: true });
    });

  /** Changes an open contact, and shows the change in the contact list. */
  const changeContact = ({ abId, getCurrentId, contact }: ContactService, by: (stored: Contact) => Contact) =>
    Effect.gen(function* () {
      const subscribedId = getCurrentId();
      const before = contact.now()?.contact;
      yield* contact.update((data) => data && replaceContact(data, by(data.contact)));
      const after = contact.now()?.contact;
      if (!before || !after) return;
      if (after.id !== before.id) yield* lists.get(abId)?.remove(before.id) ?? Effect.void;
      yield* showLatest(abId, after);
      if (getCurrentId() !== subscribedId) yield* watch.update; // after a merge, subscribes to the contact's new id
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
            changeContact(service, (contact) => PartialContactUpdateSyntax.applyTo(update.field, contact)),
            Effect.forEach([service.history, service.taskHistory], (list) => list.reloadAfterUpdate(update.field), {
              concurrency: 'unbounded',
            }),
          );
        case 'FullDetail':
          return changeContact(service, () => update.contact);
      }
    });

  const notesOf = (key: ContactKey) => openItems.get(key)!.notes;
  const outbox: Outbox<ContactKey, ClientNotes> = {
    source: state.source,
    getAll: () => mapValues(state.now().contacts, ({ notesData }) => notesData),
    change: (key, by) => notesOf(key).change(by),
    send: (key, message) => notesOf(key).sendPendingNote(message),
    confirmSentMessages: (key) => notesOf(key).confirmPendingNotes,
  };

  return {
    /** The open contacts, and the reasons why contacts could not be opened. */
    source: state.source,
    /** Tells `sendPendingMessages` how to send the notes of all open contacts. */
    outbox,
    /** The unsent notes and unsaved edits of all open contacts. */
    getUnsavedInput: (): readonly UnsavedContactInput[] =>
      openItems.allOperations().flatMap(({ abId, contact }) => {
        const data = contact.now();
        return (data && toUnsavedInput(abId, data)) ?? [];
      }),
    /**
     * Reopens contacts with the unsent notes and unsaved edits that were stored on the device. If a contact is already
     * open, only adds its pending notes.
     */
    restoreUnsavedInput: (written: readonly UnsavedContactInput[]) =>
      Effect.forEach(
        written,
        (one) => {
          const service = openItems.get(findContactKey(state.now(), one.abId, one.contact.id));
          return service
            ? service.notes.change((notes) => UnsentMessagesSyntax.queueMessages(notes, ...one.notes.pending))
            : openLoaded(one.abId, fromUnsavedInput(one));
        },
        { discard: true },
      ),
    openContact,
    /** The display name of an open contact, including unsaved changes. */
    nameOf: (abId: AddressBookId, contactId: ContactId) => {
      const data = findOpenContact(state.now(), abId, contactId);
      return data && ContactSyntax.displayName(data.editState?.contact ?? data.contact);
    },
    /** The tab that is selected on the screen of an open contact. */
    selectedTabOf: (abId: AddressBookId, contactId: ContactId) =>
      findOpenContact(state.now(), abId, contactId)?.selectedTab,
    contactOps: (abId: AddressBookId, contactId: ContactId) =>
      Effect.map(openContact(abId, contactId), (service) => service?.contactOps),
    /**
     * Call this when a contact's screen closes. The contact stays open if it `hasUnsentInput`, or if it is in
     * `contactsOnScreen`, which lists the contacts on other screens.
     */
    closeContact: (abId: AddressBookId, contactId: ContactId, contactsOnScreen: readonly ContactId[] = []) =>
      Effect.gen(function* () {
        const list = yield* state.get;
        const key = findContactKey(list, abId, contactId);
        const data = list.contacts.get(key);
        if (
          (data && hasUnsentInput(data)) ||
          contactsOnScreen.some((other) => findContactKey(list, abId, other) === key)
        )
          return;
        yield* openItems.close(key);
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
    /** Call this after a new contact was created, and when its form closes while the contact is not being saved. */
    discardNewContact: (abId: AddressBookId, newId: ContactId) => openItems.close(contactKey(abId, newId)),
    /** Whether the edit of a contact is being saved right now. */
    isSaving: (abId: AddressBookId, contactId: ContactId) =>
      openItems.get(contactKey(abId, contactId))?.contact.now()?.editState?.progress?.__tpe === 'InProgress',
    /**
     * Creates a new contact on the server and opens it. Returns its id, or undefined if the form is invalid or already
     * being saved. The form itself stays open, so that it can show a failure. Close the form with `discardNewContact`.
     */
    createContact: (abId: AddressBookId, newId: ContactId) =>
      Effect.gen(function* () {
        const service = openItems.get(contactKey(abId, newId));
        const made = service && (yield* service.contactOps.create);
        if (!made) return undefined;
        const [sent, { saved, created }] = made;
        const edit = service.contact.now()?.editState;
        if (edit) {
          const { contactOps } = yield* openLoaded(abId, contactData(created, toRemainingEdit(edit, saved, created)));
          yield* showLatest(abId, created);
          // If an earlier attempt had already created the contact, saves the changes that the user has made since.
          if (saved !== sent) yield* Effect.ignore(contactOps.saveEdit);
        }
        return created.id;
      }),

    /** Opens a contact, which then stays open until `closeContact`. Returns undefined if it cannot be loaded. */
    getContact: (abId: AddressBookId, contactId: ContactId) =>
      Effect.gen(function* () {
        const service = yield* openContact(abId, contactId);
        return service && (yield* service.contact.get)?.contact;
      }),
    /**
     * Loads contacts in the order of `ids`. If a contact was merged into another one, returns that other contact with
     * the requested id. Omits contacts that are deactivated, unknown or forbidden. Fails only if a retry may succeed.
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
        yield* failIfNew(loggedUser, ...wanted.filter((id) => !contactsById.has(id)));
        return wanted.flatMap((id) => contactsById.get(id) ?? []);
      }),
    /** The main contact list of an address book. All callers share one list until `reset`. */
    contactList: (abId: AddressBookId) => openList(abId, abId),
    /** The list of the contact picker. Call `resetSearchList` when the picker closes. */
    searchList: (abId: AddressBookId) => openList('search', abId),
    resetSearchList: forgetList('search'),
    /** The contacts to whom a call can be transferred. Call `resetTransferList` when the screen closes. */
    transferList: (abId: AddressBookId) => openList('transfer', abId, callableContacts),
    resetTransferList: forgetList('transfer'),

    applyContentUpdate,
    /** Adds or updates a task in the task history of a contact, if that contact is open. */
    refreshTaskHistory: (task: ClientUserTask, abId: AddressBookId, contactId: ContactId) =>
      updateIfOpen(abId, contactId, ({ taskHistory }) => taskHistory.applyTask(task)),
    removeFromTaskHistory: (taskId: TaskId, abId: AddressBookId, contactId: ContactId) =>
      updateIfOpen(abId, contactId, ({ taskHistory }) => taskHistory.removeTask(taskId)),
    /** Subscribes to the open contacts and reloads them. Call this when `loggedUser` has a new `connectionId`. */
    monitorContacts: watch.restart,
    /** Closes all contacts and lists. Call this when the user logs out or a different user signs in. */
    reset: Effect.gen(function* () {
      lists.clear();
      loadedContacts.clear();
      yield* watch.reset;
      yield* openItems.reset;
    }),
  };
};
export type AddressBookService = ReturnType<typeof makeAddressBookService>;
