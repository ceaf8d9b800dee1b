import { optional, record, type Type } from '../../core/Codec';
import { idCodecOf } from '../../core/Id';
import { NoteId, TaskId, UserId } from '../shared/Ids';
import { NoteContent } from './NoteContent';

/** The id of the request that created or last changed a note. */
export const NoteRequestId = idCodecOf('NoteRequest');
export type NoteRequestId = Type<typeof NoteRequestId>;

/** A note on a contact. `noteId` contains the time when the note was created, `updateId` when it was last changed. */
export const ClientNote = record('ClientNote', {
  noteId: NoteId,
  updateId: NoteRequestId,
  by: UserId,
  content: NoteContent,
  linkedTask: optional(TaskId),
});
export type ClientNote = Type<typeof ClientNote>;
