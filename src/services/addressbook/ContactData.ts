import { optional, record, type Type } from '../../core/Codec';
import { change, changeIn, put, without } from '../../core/change';
import { emptyList, type PagedList } from '../../core/QueryPagingService';
import type { RequestFailure } from '../../core/RequestFailure';
import type { ContactHistoryEntry, ContactHistoryQuery } from '../../messages/addressbook/ContactHistoryEntry';
import type { TaskHistoryQuery } from '../../messages/addressbook/TaskHistoryQuery';
import { Contact } from '../../messages/contact/Contact';
import { AddressBookId, type ContactId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as ClientNotes from './ClientNotes';
import { Creation, EditedContact, type EditState, isChanged, rebase } from './EditState';

/** The tabs of the contact screen, from left to right. */
export const selectedTabs = ['Info', 'Note', 'History', 'TaskHistory'] as const;
export type SelectedTab = (typeof selectedTabs)[number];

export type HistoryData = PagedList<ContactHistoryQuery, ContactHistoryEntry>;
export type TaskHistoryData = PagedList<TaskHistoryQuery, ClientUserTask>;

/** The query for all tasks of a contact and of its related contacts. */
export const allTasks: TaskHistoryQuery = { withRelated: true };

/** An open contact with everything that its screens show. */
export interface ContactData {
  readonly contact: Contact;
  readonly historyData: HistoryData;
  readonly notesData: ClientNotes.ClientNotes;
  readonly taskHistoryData: TaskHistoryData;
  /** The edit form, if it is open. */
  readonly editState?: EditState;
  /** An earlier attempt to create this new contact, which may have succeeded. */
  readonly tried?: Creation;
  readonly selectedTab: SelectedTab;
}

export const noHistory: HistoryData = emptyList({});
export const noTasks: TaskHistoryData = emptyList(allTasks);

export const contactData = (contact: Contact, editState?: EditState): ContactData => ({
  contact,
  historyData: noHistory,
  notesData: ClientNotes.noNotes,
  taskHistoryData: noTasks,
  selectedTab: 'Info',
  ...(editState && { editState }),
});

export const withEditState = (data: ContactData, editState: EditState | undefined): ContactData =>
  change(data, { editState });

/** Stores a changed version of the contact. An open edit is rebased onto it, unless it is being saved. */
export const withChanged = (data: ContactData, contact: Contact): ContactData => {
  const { editState } = data;
  const isSaving = editState?.progress?.__tpe === 'InProgress';
  return withEditState({ ...data, contact }, editState && !isSaving ? rebase(editState, contact) : editState);
};

/** Whether closing the contact would lose a draft, an unsent note, or an edit that is being saved or has failed. */
export const hasUnsent = ({ notesData, editState }: ContactData): boolean =>
  ClientNotes.isWritten(notesData) || editState?.progress !== undefined;

/** The unsent notes and the unsaved edit of a contact, as stored on the device. */
export const WrittenOnContact = record('WrittenOnContact', {
  abId: AddressBookId,
  contact: Contact,
  notes: ClientNotes.WrittenNotes,
  edit: optional(EditedContact),
  tried: optional(Creation),
});
export type WrittenOnContact = Type<typeof WrittenOnContact>;

/** The unsent notes and the unsaved edit of a contact, or undefined if there are none. */
export const writtenOn = (abId: AddressBookId, data: ContactData): WrittenOnContact | undefined => {
  const { contact, notesData: notes, editState, tried } = data;
  const edit = editState && isChanged(editState) ? editState : undefined;
  return ClientNotes.isWritten(notes) || edit
    ? change<WrittenOnContact>({ abId, contact, notes }, { edit, tried })
    : undefined;
};
export const withWritten = ({ contact, notes, edit, tried }: WrittenOnContact): ContactData =>
  change(contactData(contact, edit), { notesData: { ...ClientNotes.noNotes, ...notes }, tried });

/** Identifies an open contact in requests. After a merge, `idNow` returns the id of the contact it was merged into. */
export interface ContactPart {
  readonly abId: AddressBookId;
  readonly idNow: () => ContactId;
}

declare const key: unique symbol;
/** Identifies a contact among those of all address books. */
export type ContactKey = string & { readonly [key]: true };
export const contactKey = (abId: AddressBookId, contactId: ContactId) => `${abId}/${contactId}` as ContactKey;

export interface AddressBookData {
  /** The open contacts, including new ones that are not on the server yet. */
  readonly contacts: ReadonlyMap<ContactKey, ContactData>;
  /** Why contacts could not be opened. An entry is removed when its contact is requested again. */
  readonly failures: ReadonlyMap<ContactKey, RequestFailure>;
}
export const noContacts: AddressBookData = { contacts: new Map(), failures: new Map() };

/** The key of an open contact. For a merged id, the key of the contact it was merged into. */
export const keyOf = ({ contacts }: AddressBookData, abId: AddressBookId, contactId: ContactId): ContactKey => {
  const key = contactKey(abId, contactId);
  if (contacts.has(key)) return key;
  const isIt = ([key, { contact }]: readonly [ContactKey, ContactData]) =>
    (contact.id === contactId || contact.merged.has(contactId)) && key.startsWith(contactKey(abId, '' as ContactId));
  return [...contacts].find(isIt)?.[0] ?? key;
};
export const openedContact = (data: AddressBookData, abId: AddressBookId, contactId: ContactId) =>
  data.contacts.get(keyOf(data, abId, contactId));

export const withContact = (list: AddressBookData, key: ContactKey, data: ContactData): AddressBookData =>
  changeIn(list, 'contacts', (contacts) => put(contacts, key, data));
export const withoutContact = ({ contacts, failures }: AddressBookData, key: ContactKey): AddressBookData => ({
  contacts: without(contacts, key),
  failures: without(failures, key),
});
