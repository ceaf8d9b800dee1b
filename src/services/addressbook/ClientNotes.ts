import { array, map, optional, record, set, type Type, text } from '../../core/Codec';
import { changeField, filterEntries, withEntry } from '../../core/change';
import { compareIds, timestampMillis } from '../../core/Id';
import { searchWords, toPlainLowerCase } from '../../core/LangUtil';
import {
  emptyList,
  type ItemOrder,
  type PagedList,
  withItem,
  withoutItem,
  withPushedItem,
} from '../../core/QueryPagingService';
import { ClientNote } from '../../messages/addressbook/ClientNote';
import { NoteContent } from '../../messages/addressbook/NoteContent';
import * as NoteContentSyntax from '../../messages/addressbook/NoteContentSyntax';
import type { NoteHistoryQuery, NoteSearch } from '../../messages/addressbook/NoteHistoryQuery';
import { HashTag } from '../../messages/shared/HashTag';
import { NoteId, type TaskId, type UserId } from '../../messages/shared/Ids';
import { noUnsentMessages, type UnsentMessages, unsentMessageFields, withLegacyFormat } from '../outbox/UnsentMessages';
import * as UnsentMessagesSyntax from '../outbox/UnsentMessagesSyntax';

/** A note that is stored on the server, and whether the user may still edit it. */
export interface StoredNote {
  readonly note: ClientNote;
  readonly editable: boolean;
}
/** An unsaved edit of a stored note. */
const NoteEdit = record('NoteEdit', { text, hashTags: set(HashTag) });
export type NoteEdit = Type<typeof NoteEdit>;

const edits = map(NoteId, NoteEdit);
/** The format in which earlier releases stored `UnsentNotes`. */
const LegacyNotes = record('FormerNotes', {
  pendingNotes: array(record('PendingNote', { note: ClientNote })),
  draft: optional(record('NoteDraft', { text })),
  edits,
});
/** The draft, the unsent notes and the unsaved edits of notes on a contact, as stored on the device. */
export const UnsentNotes = withLegacyFormat(
  record('WrittenNotes', { ...unsentMessageFields(NoteContent), edits }),
  LegacyNotes,
  ({ pendingNotes, draft, edits }) => ({
    pending: pendingNotes.map(({ note: { noteId: id, content } }) => ({ id, content })),
    draft: draft?.text ?? '',
    takenBack: [],
    edits,
  }),
);
export type UnsentNotes = Type<typeof UnsentNotes>;

/** The notes of an open contact, oldest first, with the user's draft, unsent notes and unsaved edits. */
export interface ClientNotes extends PagedList<NoteHistoryQuery, StoredNote>, UnsentMessages<NoteContent> {
  readonly edits: UnsentNotes['edits'];
}
export const noNotes: ClientNotes = { ...emptyList({}), ...noUnsentMessages, edits: new Map() };

/** Whether there is a draft, an unsent note or an unsaved edit. */
export const hasUnsentNotes = ({ pending, draft, edits }: UnsentNotes): boolean =>
  pending.length > 0 || draft !== '' || edits.size > 0;

/** Removes the edits in which the text of a note has not been changed. */
export const withoutUnchangedEdits = (notes: ClientNotes): ClientNotes =>
  changeField(notes, 'edits', (edits) =>
    filterEntries(
      edits,
      ({ text }, noteId) =>
        !notes.items.some(({ note }) => note.noteId === noteId && NoteContentSyntax.textOf(note.content) === text),
    ),
  );

export const noteOrder: ItemOrder<StoredNote> = {
  compare: (a, b) => compareIds(a.note.noteId, b.note.noteId),
  key: ({ note }) => note.noteId,
  reverse: true,
};

/** How long the author may edit a note, in milliseconds. */
export const noteEditWindowMs = 2 * 3_600_000;

/** The signed-in user and the server's time, which decide whether a note can be edited. */
export interface Viewer {
  readonly user: UserId | undefined;
  readonly now: number;
}

export const toStoredNote = (note: ClientNote, { user, now }: Viewer): StoredNote => ({
  note,
  editable:
    note.content.__tpe === 'TextNote' && note.by === user && timestampMillis(note.noteId) > now - noteEditWindowMs,
});

/** Searches as the server does: every word must occur, ignoring accents and case. */
const matchesSearch = ({ content }: ClientNote, { text = '' }: NoteSearch) => {
  const written = toPlainLowerCase(NoteContentSyntax.textOf(content) ?? '');
  return searchWords(text).every((word) => written.includes(word));
};

/** Adds or updates a pushed note, or removes it if it does not match the search. Ignores notes on unloaded pages. */
export const applyPushedNote = (notes: ClientNotes, note: ClientNote, viewer: Viewer): ClientNotes => {
  const { search } = notes.query;
  const stored = notes.items.find((item) => item.note.noteId === note.noteId);
  // A note that the user has just written stays listed, even if it does not match the search.
  const isWritten = stored && UnsentMessagesSyntax.isSameContent(stored.note.content, note.content);
  const isFound = !search || matchesSearch(note, search) || isWritten;
  if (!isFound) return withoutItem(notes, note.noteId, noteOrder);
  return withPushedItem(notes, toStoredNote(note, viewer), noteOrder);
};

/** Replaces a pending note with the stored one. A version that is already listed stays, because it may be newer. */
export const confirmNote = (notes: ClientNotes, localId: NoteId, item: StoredNote): ClientNotes => {
  const isKnown = notes.items.some(({ note }) => note.noteId === item.note.noteId);
  const others = UnsentMessagesSyntax.removeMessages(notes, localId);
  return isKnown ? others : withItem(others, item, noteOrder);
};

const changeNote = (notes: ClientNotes, noteId: NoteId, by: (item: StoredNote) => StoredNote): ClientNotes => ({
  ...notes,
  items: notes.items.map((item) => (item.note.noteId === noteId ? by(item) : item)),
});

export const linkNoteToTask = (notes: ClientNotes, noteId: NoteId, linkedTask: TaskId): ClientNotes =>
  changeNote(notes, noteId, (item) => ({ ...item, note: { ...item.note, linkedTask } }));

/** Stores the unsaved edit of a note, or discards it if `edit` is undefined. */
export const setNoteEdit = (notes: ClientNotes, noteId: NoteId, edit: NoteEdit | undefined): ClientNotes =>
  changeField(notes, 'edits', (edits) => withEntry(edits, noteId, edit));

/** Shows an edited note after the server has saved it. */
export const applySavedNote = (notes: ClientNotes, noteId: NoteId, content: NoteContent, viewer: Viewer): ClientNotes =>
  changeNote(notes, noteId, ({ note }) => toStoredNote({ ...note, content }, viewer));

/** Marks notes as no longer editable if they have become too old. */
export const updateEditable = (notes: ClientNotes, viewer: Viewer): ClientNotes => ({
  ...notes,
  items: notes.items.map(({ note }) => toStoredNote(note, viewer)),
});
