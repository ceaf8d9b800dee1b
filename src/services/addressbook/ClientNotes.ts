import { array, map, optional, record, set, type Type, text } from '../../core/Codec';
import { changeIn, put } from '../../core/change';
import { compareIds, timestampMillis } from '../../core/Id';
import { plainText, searchWords } from '../../core/LangUtil';
import {
  emptyList,
  type ItemOrder,
  isReached,
  type PagedList,
  withItem,
  withoutItem,
} from '../../core/QueryPagingService';
import { same } from '../../core/same';
import { ClientNote } from '../../messages/addressbook/ClientNote';
import { NoteContent } from '../../messages/addressbook/NoteContent';
import * as NoteContentSyntax from '../../messages/addressbook/NoteContentSyntax';
import type { NoteHistoryQuery, NoteSearch } from '../../messages/addressbook/NoteHistoryQuery';
import { HashTag } from '../../messages/shared/HashTag';
import { NoteId, type TaskId, type UserId } from '../../messages/shared/Ids';
import { nothingWritten, orFormer, type Written, writtenFields } from '../outbox/Written';
import * as WrittenSyntax from '../outbox/WrittenSyntax';

/** A note that is stored on the server, and whether the user may still edit it. */
export interface StoredNote {
  readonly note: ClientNote;
  readonly editable: boolean;
}
/** An unsaved edit of a stored note. */
const NoteEdit = record('NoteEdit', { text, hashTags: set(HashTag) });
export type NoteEdit = Type<typeof NoteEdit>;

const edits = map(NoteId, NoteEdit);
/** The format in which earlier releases stored `WrittenNotes`. */
const FormerNotes = record('FormerNotes', {
  pendingNotes: array(record('PendingNote', { note: ClientNote })),
  draft: optional(record('NoteDraft', { text })),
  edits,
});
/** The draft, the unsent notes and the unsaved edits of a contact, as stored on the device. */
export const WrittenNotes = orFormer(
  record('WrittenNotes', { ...writtenFields(NoteContent), edits }),
  FormerNotes,
  ({ pendingNotes, draft, edits }) => ({
    pending: pendingNotes.map(({ note: { noteId: id, content } }) => ({ id, content })),
    draft: draft?.text ?? '',
    takenBack: [],
    edits,
  }),
);
export type WrittenNotes = Type<typeof WrittenNotes>;

/** The notes of an open contact, oldest first, with the user's draft, unsent notes and unsaved edits. */
export interface ClientNotes extends PagedList<NoteHistoryQuery, StoredNote>, Written<NoteContent> {
  readonly edits: WrittenNotes['edits'];
}
export const noNotes: ClientNotes = { ...emptyList({}), ...nothingWritten, edits: new Map() };

/** Whether there is a draft, an unsent note or an unsaved edit, which would be lost with the notes. */
export const isWritten = ({ pending, draft, edits }: WrittenNotes): boolean =>
  pending.length > 0 || draft !== '' || edits.size > 0;

export const noteOrder: ItemOrder<StoredNote> = {
  compare: (a, b) => compareIds(a.note.noteId, b.note.noteId),
  key: ({ note }) => note.noteId,
  reverse: true,
};

/** How long the author may edit a note, in milliseconds. */
export const editWindow = 2 * 3_600_000;

/** The signed-in user and the server's time, which decide whether a note can be edited. */
export interface Viewer {
  readonly user: UserId | undefined;
  readonly now: number;
}

export const storedNote = (note: ClientNote, { user, now }: Viewer): StoredNote => ({
  note,
  editable: note.content.__tpe === 'TextNote' && note.by === user && timestampMillis(note.noteId) > now - editWindow,
});

/** Searches as the server does: every word must occur, ignoring accents and case. */
const hasText = ({ content }: ClientNote, { text = '' }: NoteSearch) => {
  const written = plainText(NoteContentSyntax.textOf(content) ?? '');
  return searchWords(text).every((word) => written.includes(word));
};

/** Adds or updates a pushed note that matches the search. Ignores one that belongs to a page not loaded yet. */
export const withPushed = (notes: ClientNotes, note: ClientNote, viewer: Viewer): ClientNotes => {
  const { search } = notes.query;
  const stored = notes.items.find((item) => item.note.noteId === note.noteId);
  // A note that the user has just written stays listed, even if it does not match the search.
  const isFound = !search || hasText(note, search) || same(stored?.note.content, note.content);
  if (!isFound) return withoutItem(notes, note.noteId, noteOrder);
  const item = storedNote(note, viewer);
  return isReached(notes, item, noteOrder) ? withItem(notes, item, noteOrder) : notes;
};

/** Replaces a pending note by the stored one. If that is listed already, it stays: it may have been edited since. */
export const confirm = (notes: ClientNotes, localId: NoteId, item: StoredNote): ClientNotes => {
  const isKnown = notes.items.some(({ note }) => note.noteId === item.note.noteId);
  const others = WrittenSyntax.removeSeen(notes, localId);
  return isKnown ? others : withItem(others, item, noteOrder);
};

export const link = (notes: ClientNotes, noteId: NoteId, linkedTask: TaskId): ClientNotes => ({
  ...notes,
  items: notes.items.map((item) =>
    item.note.noteId === noteId ? { ...item, note: { ...item.note, linkedTask } } : item,
  ),
});

/** Stores the unsaved edit of a note, or discards it if `edit` is undefined. */
export const setEdit = (notes: ClientNotes, noteId: NoteId, edit: NoteEdit | undefined): ClientNotes =>
  changeIn(notes, 'edits', (edits) => put(edits, noteId, edit));

/** Shows an edited note after the server has saved it. */
export const applySaved = (notes: ClientNotes, noteId: NoteId, content: NoteContent, viewer: Viewer): ClientNotes => ({
  ...notes,
  items: notes.items.map((item) =>
    item.note.noteId === noteId ? storedNote({ ...item.note, content }, viewer) : item,
  ),
});

/** Marks notes as no longer editable if they have become too old. */
export const closeEditWindow = (notes: ClientNotes, viewer: Viewer): ClientNotes => ({
  ...notes,
  items: notes.items.map(({ note }) => storedNote(note, viewer)),
});
