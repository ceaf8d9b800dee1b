import { array, map, optional, record, set, type Type, text } from '../../core/Codec';
import { change, changeIn, put } from '../../core/change';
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
import type { NoteContent } from '../../messages/addressbook/NoteContent';
import * as NoteContentSyntax from '../../messages/addressbook/NoteContentSyntax';
import type { NoteHistoryQuery, NoteSearch } from '../../messages/addressbook/NoteHistoryQuery';
import { HashTag } from '../../messages/shared/HashTag';
import { NoteId, type TaskId, type UserId } from '../../messages/shared/Ids';

/** A note as the server has it, and whether the user may change it now. */
export interface StoredNote {
  readonly note: ClientNote;
  readonly editable: boolean;
}
/** Written here and not yet confirmed by the server. An error tells why it was not sent. */
const PendingNote = record('PendingNote', { note: ClientNote, error: optional(text) });
export type PendingNote = Type<typeof PendingNote>;
/** What somebody is writing. */
const NoteDraft = record('NoteDraft', { text, hashTags: set(HashTag) });
export type NoteDraft = Type<typeof NoteDraft>;

/** What the user has written on a contact, and the server does not have yet. */
export const WrittenNotes = record('WrittenNotes', {
  pendingNotes: array(PendingNote),
  /** The next note. */
  draft: optional(NoteDraft),
  /** The new texts of notes that are being changed. */
  edits: map(NoteId, NoteDraft),
});
export type WrittenNotes = Type<typeof WrittenNotes>;

/** The notes of an opened contact, the oldest first. */
export interface ClientNotes extends PagedList<NoteHistoryQuery, StoredNote>, WrittenNotes {}
export const noNotes: ClientNotes = { ...emptyList({}), pendingNotes: [], edits: new Map() };

/** Something written here would be lost with the notes. */
export const isWritten = ({ pendingNotes, draft, edits }: WrittenNotes): boolean =>
  pendingNotes.length > 0 || draft !== undefined || edits.size > 0;

const ended = 'The app has ended';
/** Nobody knows what became of notes that were on their way. */
export const withWritten = (written: WrittenNotes): ClientNotes => ({
  ...noNotes,
  ...written,
  pendingNotes: written.pendingNotes.map(({ note, error = ended }) => ({ note, error })),
});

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

export const stored = (note: ClientNote, { user, now }: Viewer): StoredNote => ({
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
  const held = notes.items.find((item) => item.note.noteId === note.noteId);
  // Who searches still sees the note that they have just written.
  const isFound = !search || hasText(note, search) || same(held?.note.content, note.content);
  if (!isFound) return withoutItem(notes, note.noteId, noteOrder);
  const item = stored(note, viewer);
  return isReached(notes, item, noteOrder) ? withItem(notes, item, noteOrder) : notes;
};

export const findPending = ({ pendingNotes }: ClientNotes, noteId: NoteId) =>
  pendingNotes.find(({ note }) => note.noteId === noteId);

/** What it was written as is no draft any more, unless something else has been typed since. */
export const withPending = (notes: ClientNotes, note: ClientNote, written?: NoteDraft): ClientNotes =>
  change(notes, {
    draft: notes.draft === written ? undefined : notes.draft,
    pendingNotes: [...notes.pendingNotes, { note }],
  });

export const withoutPending = (notes: ClientNotes, noteId: NoteId): ClientNotes => ({
  ...notes,
  pendingNotes: notes.pendingNotes.filter(({ note }) => note.noteId !== noteId),
});

/** The text of a note that is given up returns to where the next one is written, before what stands there. */
export const takenBack = (notes: ClientNotes, noteId: NoteId): ClientNotes => {
  const content = findPending(notes, noteId)?.note.content;
  const left = withoutPending(notes, noteId);
  if (content?.__tpe !== 'TextNote') return left;
  const { text = '', hashTags = [] } = notes.draft ?? {};
  const others = [...hashTags].filter((one) => ![...content.hashTags].some((own) => same(own, one)));
  const joined = [content.textContent.content, text].filter(Boolean).join('\n');
  return change(left, { draft: { text: joined, hashTags: new Set([...content.hashTags, ...others]) } });
};

/** A pending note could not be sent, or is sent again. */
export const pendingChanged = (notes: ClientNotes, noteId: NoteId, error?: string): ClientNotes => ({
  ...notes,
  pendingNotes: notes.pendingNotes.map((held) =>
    held.note.noteId === noteId ? { note: held.note, ...(error !== undefined && { error }) } : held,
  ),
});

/** The server has the new note, under an id of its own. If it stands there already, it may have been corrected since. */
export const confirmed = (notes: ClientNotes, localId: NoteId, item: StoredNote): ClientNotes => {
  const isKnown = notes.items.some(({ note }) => note.noteId === item.note.noteId);
  const others = withoutPending(notes, localId);
  return isKnown ? others : withItem(others, item, noteOrder);
};

export const linked = (notes: ClientNotes, noteId: NoteId, linkedTask: TaskId): ClientNotes => ({
  ...notes,
  items: notes.items.map((held) =>
    held.note.noteId === noteId ? { ...held, note: { ...held.note, linkedTask } } : held,
  ),
});

/** Without a new text, the note stays as it is. */
export const edited = (notes: ClientNotes, noteId: NoteId, draft: NoteDraft | undefined): ClientNotes =>
  changeIn(notes, 'edits', (edits) => put(edits, noteId, draft));

/** The server has the new text of a note. */
export const saved = (notes: ClientNotes, noteId: NoteId, content: NoteContent, viewer: Viewer): ClientNotes => ({
  ...notes,
  items: notes.items.map((held) => (held.note.noteId === noteId ? stored({ ...held.note, content }, viewer) : held)),
});

/** Takes the edit button off notes that have become too old for it. */
export const windowClosed = (notes: ClientNotes, viewer: Viewer): ClientNotes => ({
  ...notes,
  items: notes.items.map(({ note }) => stored(note, viewer)),
});
