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

/** The tabs of the contact detail, in their order. */
export const selectedTabs = ['Info', 'Note', 'History', 'TaskHistory'] as const;
export type SelectedTab = (typeof selectedTabs)[number];

export type HistoryData = PagedList<ContactHistoryQuery, ContactHistoryEntry>;
export type TaskHistoryData = PagedList<TaskHistoryQuery, ClientUserTask>;

/** All tasks of the contact, and those of its related contacts. */
export const allTasks: TaskHistoryQuery = { withRelated: true };

/** An opened contact with all that its screens show. */
export interface ContactData {
  readonly contact: Contact;
  readonly historyData: HistoryData;
  readonly notesData: ClientNotes.ClientNotes;
  readonly taskHistoryData: TaskHistoryData;
  /** The edit under way. */
  readonly editState?: EditState;
  /** The server may have made the new contact already. */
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

/** With the contact as others have changed it. An edit goes on from there, unless it is just being saved. */
export const withChanged = (data: ContactData, contact: Contact): ContactData => {
  const { editState } = data;
  const isSaving = editState?.progress?.__tpe === 'InProgress';
  return withEditState({ ...data, contact }, editState && !isSaving ? rebase(editState, contact) : editState);
};

/** Something written here is still on its way to the server, or was refused. */
export const hasUnsent = ({ notesData, editState }: ContactData): boolean =>
  ClientNotes.isWritten(notesData) || editState?.progress !== undefined;

/** What the user has written on a contact, and the server does not have yet. */
export const WrittenOnContact = record('WrittenOnContact', {
  abId: AddressBookId,
  contact: Contact,
  notes: ClientNotes.WrittenNotes,
  edit: optional(EditedContact),
  tried: optional(Creation),
});
export type WrittenOnContact = Type<typeof WrittenOnContact>;

/** Absent if nothing of it would be missed. */
export const writtenOn = (abId: AddressBookId, data: ContactData): WrittenOnContact | undefined => {
  const { contact, notesData: notes, editState, tried } = data;
  const edit = editState && isChanged(editState) ? editState : undefined;
  return ClientNotes.isWritten(notes) || edit
    ? change<WrittenOnContact>({ abId, contact, notes }, { edit, tried })
    : undefined;
};
export const withWritten = ({ contact, notes, edit, tried }: WrittenOnContact): ContactData =>
  change(contactData(contact, edit), { notesData: { ...ClientNotes.noNotes, ...notes }, tried });

/** What belongs to an opened contact, and so to the one that it became if it was merged into another. */
export interface ContactPart {
  readonly abId: AddressBookId;
  readonly idNow: () => ContactId;
}

declare const key: unique symbol;
/** One contact of one address book. */
export type ContactKey = string & { readonly [key]: true };
export const contactKey = (abId: AddressBookId, contactId: ContactId) => `${abId}/${contactId}` as ContactKey;

export interface AddressBookData {
  /** The opened contacts, and the new ones that are not stored yet. */
  readonly contacts: ReadonlyMap<ContactKey, ContactData>;
  /** Why others could not be opened, until they are asked for again. */
  readonly failures: ReadonlyMap<ContactKey, RequestFailure>;
}
export const noContacts: AddressBookData = { contacts: new Map(), failures: new Map() };

/** Under which key a contact is held, if it is opened. One that was merged is found as what it became a part of. */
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
