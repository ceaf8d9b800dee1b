import { optional, record, type Type } from '../../core/Codec';
import { change, changeField, withEntry, withoutKey } from '../../core/change';
import { emptyList, type PagedList } from '../../core/QueryPagingService';
import type { RequestFailure } from '../../core/RequestFailure';
import type { ContactHistoryEntry, ContactHistoryQuery } from '../../messages/addressbook/ContactHistoryEntry';
import type { TaskHistoryQuery } from '../../messages/addressbook/TaskHistoryQuery';
import { Contact } from '../../messages/contact/Contact';
import { AddressBookId, type ContactId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as ClientNotes from './ClientNotes';
import { CreationAttempt, EditedContact, type EditState, hasUnsavedChanges, rebaseEdit } from './EditState';

/** The enabled tabs of the contact screen, from left to right. */
export const contactTabs = ['Info', 'Note', 'History', 'TaskHistory'] as const;
export type SelectedTab = (typeof contactTabs)[number];

export type HistoryData = PagedList<ContactHistoryQuery, ContactHistoryEntry>;
export type TaskHistoryData = PagedList<TaskHistoryQuery, ClientUserTask>;

/** The query for all tasks of a contact and of its related contacts. */
export const allTasksQuery: TaskHistoryQuery = { withRelated: true };

/** An open contact with everything that its screens show. */
export interface ContactData {
  readonly contact: Contact;
  readonly historyData: HistoryData;
  readonly notesData: ClientNotes.ClientNotes;
  readonly taskHistoryData: TaskHistoryData;
  /** The edit form, if it is open. */
  readonly editState?: EditState;
  /** Of the attempts to create this new contact, the last one that may have succeeded. */
  readonly tried?: CreationAttempt;
  readonly selectedTab: SelectedTab;
}

export const noHistory: HistoryData = emptyList({});
export const noTasks: TaskHistoryData = emptyList(allTasksQuery);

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

/**
 * Stores a new version of the contact. Rebases an open edit onto it, unless the edit is being saved. Closes an edit that
 * the server has stored after all.
 */
export const replaceContact = (data: ContactData, contact: Contact): ContactData => {
  const { editState } = data;
  if (!editState || editState.progress?.__tpe === 'InProgress') return { ...data, contact };
  const rebased = rebaseEdit(editState, contact);
  return withEditState({ ...data, contact }, editState.tried && !hasUnsavedChanges(rebased) ? undefined : rebased);
};

/** Whether closing the contact would lose unsent notes, or an edit that is being saved or could not be saved. */
export const hasUnsentInput = ({ notesData, editState }: ContactData): boolean =>
  ClientNotes.hasUnsentNotes(ClientNotes.withoutUnchangedEdits(notesData)) || editState?.progress !== undefined;

/** The unsent notes and the unsaved edit of a contact, as stored on the device. */
export const UnsavedContactInput = record('WrittenOnContact', {
  abId: AddressBookId,
  contact: Contact,
  notes: ClientNotes.UnsentNotes,
  edit: optional(EditedContact),
  tried: optional(CreationAttempt),
});
export type UnsavedContactInput = Type<typeof UnsavedContactInput>;

/** Marks an edit that is being saved as `tried`, in case the app is closed before the response arrives. */
const rememberRequest = (edit: EditState): EditState =>
  edit.progress?.__tpe === 'InProgress' && !edit.isNew ? change(edit, { tried: edit.progress.sent }) : edit;

/** The unsent notes and the unsaved edit of a contact, or undefined if there are none. */
export const toUnsavedInput = (abId: AddressBookId, data: ContactData): UnsavedContactInput | undefined => {
  const { contact, notesData, editState, tried } = data;
  const notes = ClientNotes.withoutUnchangedEdits(notesData);
  const edit = editState && hasUnsavedChanges(editState) ? rememberRequest(editState) : undefined;
  return ClientNotes.hasUnsentNotes(notes) || edit
    ? change<UnsavedContactInput>({ abId, contact, notes }, { edit, tried })
    : undefined;
};
export const fromUnsavedInput = ({ contact, notes, edit, tried }: UnsavedContactInput): ContactData =>
  change(contactData(contact, edit), { notesData: { ...ClientNotes.noNotes, ...notes }, tried });

/** Identifies an open contact in requests. The id changes when the contact is merged into another one. */
export interface ContactRef {
  readonly abId: AddressBookId;
  readonly getCurrentId: () => ContactId;
}

declare const key: unique symbol;
/** Identifies a contact across all address books. */
export type ContactKey = string & { readonly [key]: true };
export const contactKey = (abId: AddressBookId, contactId: ContactId) => `${abId}/${contactId}` as ContactKey;

export interface AddressBookData {
  /** The open contacts, including new ones that are not on the server yet. */
  readonly contacts: ReadonlyMap<ContactKey, ContactData>;
  /** Why contacts could not be opened. An entry is removed when its contact is requested again. */
  readonly failures: ReadonlyMap<ContactKey, RequestFailure>;
}
export const noContacts: AddressBookData = { contacts: new Map(), failures: new Map() };

/** Finds the key of an open contact, even if `contactId` belongs to a duplicate that was merged into the contact. */
export const findContactKey = (
  { contacts }: AddressBookData,
  abId: AddressBookId,
  contactId: ContactId,
): ContactKey => {
  const key = contactKey(abId, contactId);
  if (contacts.has(key)) return key;
  const isIt = ([key, { contact }]: readonly [ContactKey, ContactData]) =>
    (contact.id === contactId || contact.merged.has(contactId)) && key.startsWith(contactKey(abId, '' as ContactId));
  return [...contacts].find(isIt)?.[0] ?? key;
};
export const findOpenContact = (data: AddressBookData, abId: AddressBookId, contactId: ContactId) =>
  data.contacts.get(findContactKey(data, abId, contactId));

export const withContact = (list: AddressBookData, key: ContactKey, data: ContactData): AddressBookData =>
  changeField(list, 'contacts', (contacts) => withEntry(contacts, key, data));
export const withoutContact = ({ contacts, failures }: AddressBookData, key: ContactKey): AddressBookData => ({
  contacts: withoutKey(contacts, key),
  failures: withoutKey(failures, key),
});
