import { emptyList, type PagedList } from '../../core/QueryPagingService';
import type { ContactHistoryEntry, ContactHistoryQuery } from '../../messages/addressbook/ContactHistoryEntry';
import type { TaskHistoryQuery } from '../../messages/addressbook/TaskHistoryQuery';
import type { Contact } from '../../messages/contact/Contact';
import type { AddressBookId, ContactId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { type ClientNotes, noNotes } from './ClientNotes';
import type { EditState } from './EditState';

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
  readonly notesData: ClientNotes;
  readonly taskHistoryData: TaskHistoryData;
  /** The edit under way. */
  readonly editState?: EditState;
  readonly selectedTab: SelectedTab;
}

export const noHistory: HistoryData = emptyList({});
export const noTasks: TaskHistoryData = emptyList(allTasks);

export const contactData = (contact: Contact, editState?: EditState): ContactData => ({
  contact,
  historyData: noHistory,
  notesData: noNotes,
  taskHistoryData: noTasks,
  selectedTab: 'Info',
  ...(editState && { editState }),
});

export const withEditState = ({ editState: _, ...data }: ContactData, editState: EditState | undefined): ContactData =>
  editState ? { ...data, editState } : data;

/** Something written here is still on its way to the server, or was refused. */
export const hasUnsent = ({ notesData, editState }: ContactData): boolean =>
  notesData.pendingNotes.length > 0 ||
  notesData.uploads.length > 0 ||
  notesData.items.some(({ tag }) => tag.__tpe === 'Updated') ||
  editState?.progress !== undefined;

declare const key: unique symbol;
/** One contact of one address book. */
export type ContactKey = string & { readonly [key]: true };
export const contactKey = (abId: AddressBookId, contactId: ContactId) => `${abId}/${contactId}` as ContactKey;

export interface AddressBookData {
  /** The opened contacts, and the new ones that are not stored yet. */
  readonly contacts: ReadonlyMap<ContactKey, ContactData>;
  /** Why the latest failed request failed. */
  readonly error?: string;
}

/** An opened contact. One that was merged is found as what it became a part of. */
export const openedContact = ({ contacts }: AddressBookData, contactId: ContactId): Contact | undefined =>
  [...contacts.values()].find(({ contact }) => contact.id === contactId || contact.merged.has(contactId))?.contact;

export const withContact = (held: AddressBookData, key: ContactKey, data: ContactData): AddressBookData => ({
  ...held,
  contacts: new Map(held.contacts).set(key, data),
});
export const withoutContact = (held: AddressBookData, key: ContactKey): AddressBookData => {
  const contacts = new Map(held.contacts);
  return contacts.delete(key) ? { ...held, contacts } : held;
};
