import { array, bigInteger, orAbsent } from '../../core/Codec';
import { type Id, id } from '../../core/Id';
import { pagedQuery, pagedResult } from '../../core/PagedQuery';
import { ClientNote } from '../../messages/addressbook/ClientNote';
import { ContactHistoryEntry, ContactHistoryQuery } from '../../messages/addressbook/ContactHistoryEntry';
import { FileNote, TextNote } from '../../messages/addressbook/NoteContent';
import { NoteHistoryQuery } from '../../messages/addressbook/NoteHistoryQuery';
import { TaskHistoryQuery } from '../../messages/addressbook/TaskHistoryQuery';
import { MonitorContactsRequest } from '../../messages/config/MonitorContactsRequest';
import { ClientContactUpdate } from '../../messages/contact/ClientContactUpdate';
import { Contact } from '../../messages/contact/Contact';
import { ContactQuery } from '../../messages/contact/ContactQuery';
import { CreateContact } from '../../messages/contact/CreateContact';
import { type AddressBookId, ContactId, type CxId, type NoteId, type TaskId } from '../../messages/shared/Ids';
import { ClientUserTask } from '../../messages/task/ClientUserTask';
import { type Operations, operation } from './operation';

/**
 * What a request returns besides active contacts. `Merged`: a merged contact itself, instead of the one that it became
 * part of. `Deactivated`: deactivated contacts.
 */
type Include = 'plain' | 'Merged' | 'Deactivated';
const including = (what: Include) => (what === 'plain' ? '' : `?include=${what}`);

/** URL path of a contact. Paths and operations take the contact first and its address book second. */
export const contactPath = (contactId: ContactId, abId: AddressBookId) => `contact/${contactId}/${abId}`;

export const AddressBookRouting = {
  getContact: operation(
    'GET',
    (contactId: ContactId, abId: AddressBookId, what: Include) => contactPath(contactId, abId) + including(what),
    { answer: orAbsent(Contact) },
  ),
  getContacts: operation(
    'POST',
    (abId: AddressBookId, what: Exclude<Include, 'Deactivated'>) => `contact/${abId}${including(what)}`,
    { body: array(ContactId), answer: array(Contact), once: false },
  ),
  queryContacts: operation('POST', (abId: AddressBookId) => `contact/query/${abId}`, {
    body: pagedQuery(ContactQuery),
    answer: pagedResult(Contact),
    once: false,
  }),
  createContact: operation('POST', (abId: AddressBookId) => `contact/create/${abId}`, {
    body: CreateContact,
    answer: orAbsent(Contact),
    once: true,
    written: true,
  }),
  updateContact: operation('POST', (abId: AddressBookId) => `contact/update/${abId}`, {
    body: ClientContactUpdate,
    answer: orAbsent(bigInteger),
    once: true,
  }),
  monitorContacts: operation('POST', (connection: CxId) => `contact/stream/${connection}/monitor/`, {
    body: MonitorContactsRequest,
    once: true,
  }),
  contactUpdateHistory: operation(
    'POST',
    (contactId: ContactId, abId: AddressBookId) => `${contactPath(contactId, abId)}/history/updates`,
    { body: pagedQuery(ContactHistoryQuery), answer: pagedResult(ContactHistoryEntry), once: false },
  ),
  noteHistory: operation(
    'POST',
    (contactId: ContactId, abId: AddressBookId) => `${contactPath(contactId, abId)}/history/notes`,
    { body: pagedQuery(NoteHistoryQuery), answer: pagedResult(ClientNote), once: false },
  ),
  taskHistory: operation(
    'POST',
    (contactId: ContactId, abId: AddressBookId) => `${contactPath(contactId, abId)}/history/tasks`,
    { body: pagedQuery(TaskHistoryQuery), answer: pagedResult(ClientUserTask), once: false },
  ),
  createTextNote: operation(
    'POST',
    (contactId: ContactId, abId: AddressBookId, noteId: NoteId) => `${contactPath(contactId, abId)}/note/${noteId}`,
    { body: TextNote, answer: id, once: false, written: true },
  ),
  createFileNote: operation(
    'POST',
    (contactId: ContactId, abId: AddressBookId, noteId: NoteId) =>
      `${contactPath(contactId, abId)}/note/file/${noteId}`,
    { body: FileNote, answer: id, once: false, written: true },
  ),
  /** Creates or changes a note. `requestId` must be a new id for every request. */
  putNote: operation(
    'PUT',
    (contactId: ContactId, abId: AddressBookId, requestId: Id, noteId: NoteId, linkedTask?: TaskId) =>
      `${contactPath(contactId, abId)}/note/${requestId}/${noteId}${linkedTask ? `/${linkedTask}` : ''}`,
    { body: TextNote, once: true },
  ),
  linkNote: operation(
    'PUT',
    (contactId: ContactId, abId: AddressBookId, noteId: NoteId, taskId: TaskId) =>
      `${contactPath(contactId, abId)}/note/${noteId}/link-task/${taskId}`,
    { any2xx: true },
  ),
};
export type AddressBookRouting = Operations<typeof AddressBookRouting>;
