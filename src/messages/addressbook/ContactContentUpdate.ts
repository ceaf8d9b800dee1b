import { record, type Type, taggedUnion } from '../../core/Codec';
import { Contact } from '../contact/Contact';
import { AddressBookId, ContactId, NoteId, TaskId } from '../shared/Ids';
import { ClientUserTask } from '../task/ClientUserTask';
import { ClientNote } from './ClientNote';
import { FieldUpdate } from './FieldUpdate';

export const ContactContentUpdateType = taggedUnion('ContactContentUpdateType', {
  TaskUpdated: { task: ClientUserTask },
  NoteLinkedToTask: { noteId: NoteId, taskId: TaskId },
  FullDetail: { contact: Contact },
  Field: { field: FieldUpdate },
  /** `localId` is the id that the author's app gave the note when sending it. */
  NoteUpdated: { note: ClientNote, localId: NoteId },
});
export type ContactContentUpdateType = Type<typeof ContactContentUpdateType>;

/** Pushed when a contact, one of its notes or one of its tasks changes. */
export const ContactContentUpdate = record('ContactContentUpdate', {
  abId: AddressBookId,
  contactId: ContactId,
  update: ContactContentUpdateType,
});
export type ContactContentUpdate = Type<typeof ContactContentUpdate>;
