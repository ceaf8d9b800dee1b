import { array, bigInteger, nullable } from '../../core/Codec';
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
import { defineOperation, type Operations } from './operation';

/**
 * Which contacts a request returns besides active ones. `Merged` returns merged contacts themselves, instead of the
 * contacts that they were merged into. `Deactivated` includes deactivated contacts.
 */
type Include = 'plain' | 'Merged' | 'Deactivated';
const includeParameter = (include: Include) => (include === 'plain' ? '' : `?include=${include}`);

/** The URL path of a contact. In paths and operations, the contact id always comes before the address book id. */
export const contactPath = (contactId: ContactId, abId: AddressBookId) => `contact/${contactId}/${abId}`;

export const AddressBookRouting = {
  getContact: defineOperation(
    'GET',
    (contactId: ContactId, abId: AddressBookId, include: Include) =>
      contactPath(contactId, abId) + includeParameter(include),
    { responseCodec: nullable(Contact) },
  ),
  getContacts: defineOperation(
    'POST',
    (abId: AddressBookId, include: Exclude<Include, 'Deactivated'>) => `contact/${abId}${includeParameter(include)}`,
    { body: array(ContactId), responseCodec: array(Contact), once: false },
  ),
  queryContacts: defineOperation('POST', (abId: AddressBookId) => `contact/query/${abId}`, {
    body: pagedQuery(ContactQuery),
    responseCodec: pagedResult(Contact),
    once: false,
  }),
  createContact: defineOperation('POST', (abId: AddressBookId) => `contact/create/${abId}`, {
    body: CreateContact,
    responseCodec: nullable(Contact),
    once: true,
    hasUserInput: true,
  }),
  updateContact: defineOperation('POST', (abId: AddressBookId) => `contact/update/${abId}`, {
    body: ClientContactUpdate,
    responseCodec: nullable(bigInteger),
    once: true,
    hasUserInput: true,
  }),
  monitorContacts: defineOperation('POST', (connection: CxId) => `contact/stream/${connection}/monitor/`, {
    body: MonitorContactsRequest,
    once: true,
    any2xx: true,
  }),
  contactUpdateHistory: defineOperation(
    'POST',
    (contactId: ContactId, abId: AddressBookId) => `${contactPath(contactId, abId)}/history/updates`,
    { body: pagedQuery(ContactHistoryQuery), responseCodec: pagedResult(ContactHistoryEntry), once: false },
  ),
  noteHistory: defineOperation(
    'POST',
    (contactId: ContactId, abId: AddressBookId) => `${contactPath(contactId, abId)}/history/notes`,
    { body: pagedQuery(NoteHistoryQuery), responseCodec: pagedResult(ClientNote), once: false },
  ),
  taskHistory: defineOperation(
    'POST',
    (contactId: ContactId, abId: AddressBookId) => `${contactPath(contactId, abId)}/history/tasks`,
    { body: pagedQuery(TaskHistoryQuery), responseCodec: pagedResult(ClientUserTask), once: false },
  ),
  createTextNote: defineOperation(
    'POST',
    (contactId: ContactId, abId: AddressBookId, noteId: NoteId) => `${contactPath(contactId, abId)}/note/${noteId}`,
    { body: TextNote, responseCodec: id, once: false, hasUserInput: true },
  ),
  createFileNote: defineOperation(
    'POST',
    (contactId: ContactId, abId: AddressBookId, noteId: NoteId) =>
      `${contactPath(contactId, abId)}/note/file/${noteId}`,
    { body: FileNote, responseCodec: id, once: false, hasUserInput: true },
  ),
  /** Changes the text of an existing note. `requestId` must be a new id for every request. */
  putNote: defineOperation(
    'PUT',
    (contactId: ContactId, abId: AddressBookId, requestId: Id, noteId: NoteId, linkedTask?: TaskId) =>
      `${contactPath(contactId, abId)}/note/${requestId}/${noteId}${linkedTask ? `/${linkedTask}` : ''}`,
    { body: TextNote, once: true },
  ),
  linkNote: defineOperation(
    'PUT',
    (contactId: ContactId, abId: AddressBookId, noteId: NoteId, taskId: TaskId) =>
      `${contactPath(contactId, abId)}/note/${noteId}/link-task/${taskId}`,
    { any2xx: true },
  ),
};
export type AddressBookRouting = Operations<typeof AddressBookRouting>;
