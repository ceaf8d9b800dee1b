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

/** A note as the server has it, and whether the user may change it now. */
export interface StoredNote {
  readonly note: ClientNote;
  readonly editable: boolean;
}
/** The new text of a note that is being changed. */
const NoteEdit = record('NoteEdit', { text, hashTags: set(HashTag) });
export type NoteEdit = Type<typeof NoteEdit>;

const edits = map(NoteId, NoteEdit);
const FormerNotes = record('FormerNotes', {
  pendingNotes: array(record('PendingNote', { note: ClientNote })),
  draft: optional(record('NoteDraft', { text })),
  edits,
});
/** What the user has written on a contact, as phones keep it. */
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

/** The notes of an opened contact, the oldest first, and what the user has written there. */
export interface ClientNotes extends PagedList<NoteHistoryQuery, StoredNote>, Written<NoteContent> {
  readonly edits: WrittenNotes['edits'];
}
export const noNotes: ClientNotes = { ...emptyList({}), ...nothingWritten, edits: new Map() };

/** Something written here would be lost with the notes. */
export const isWritten = ({ pending, draft, edits }: WrittenNotes): boolean =>
  pending.length > 0 || draft !== '' || edits.size > 0;

export const noteOrder: ItemOrder<StoredNote> = {
  compare: (a, b) => compareIds(a.note.noteId, b.note.noteId),
  key: ({ note }) => note.noteId,
  reverse: true,
};

/** How long its author may change a note. */
export const editWindow = 2 * 3_600_000;

/** Who looks at the notes, and when. */
export interface Viewer {
  readonly user: UserId | undefined;
  readonly now: number;
}

export const storedNote = (note: ClientNote, { user, now }: Viewer): StoredNote => ({
  note,
  editable: note.content.__tpe === 'TextNote' && note.by === user && timestampMillis(note.noteId) > now - editWindow,
});

/** As the server searches: each word, whatever its accents and capitals. */
const hasText = ({ content }: ClientNote, { text = '' }: NoteSearch) => {
  const written = plainText(NoteContentSyntax.textOf(content) ?? '');
  return searchWords(text).every((word) => written.includes(word));
};

/** Puts a pushed note into the list if it belongs there. Older ones than the loaded come with their page. */
export const withPushed = (notes: ClientNotes, note: ClientNote, viewer: Viewer): ClientNotes => {
  const { search } = notes.query;
  const stored = notes.items.find((item) => item.note.noteId === note.noteId);
  // Who searches still sees the note that they have just written.
  const isFound = !search || hasText(note, search) || same(stored?.note.content, note.content);
  if (!isFound) return withoutItem(notes, note.noteId, noteOrder);
  const item = storedNote(note, viewer);
  return isReached(notes, item, noteOrder) ? withItem(notes, item, noteOrder) : notes;
};

/** The server has the new note, under an id of its own. If it stands there already, it may have been corrected since. */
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

/** Without a new text, the note stays as it is. */
export const setEdit = (notes: ClientNotes, noteId: NoteId, edit: NoteEdit | undefined): ClientNotes =>
  changeIn(notes, 'edits', (edits) => put(edits, noteId, edit));

/** The server has the new text of a note. */
export const applySaved = (notes: ClientNotes, noteId: NoteId, content: NoteContent, viewer: Viewer): ClientNotes => ({
  ...notes,
  items: notes.items.map((item) =>
    item.note.noteId === noteId ? storedNote({ ...item.note, content }, viewer) : item,
  ),
});

/** Takes the edit button off notes that have become too old for it. */
export const closeEditWindow = (notes: ClientNotes, viewer: Viewer): ClientNotes => ({
  ...notes,
  items: notes.items.map(({ note }) => storedNote(note, viewer)),
});
