import { compareIds, timestampMillis } from '../../core/Id';
import {
  emptyList,
  type ItemOrder,
  isReached,
  type PagedList,
  withItem,
  withoutItem,
} from '../../core/QueryPagingService';
import { Equal } from '../../effect';
import type { ClientNote } from '../../messages/addressbook/ClientNote';
import * as NoteContentSyntax from '../../messages/addressbook/NoteContentSyntax';
import type { NoteHistoryQuery } from '../../messages/addressbook/NoteHistoryQuery';
import type { NoteId, TaskId, UserId } from '../../messages/shared/Ids';
import type { FileUpload } from '../UploadProgress';

/** How far a note is from what the server has. An error tells why it got no further. */
export type ClientNoteTag =
  | { readonly __tpe: 'New'; readonly error?: string }
  | { readonly __tpe: 'Updated'; readonly error?: string }
  | { readonly __tpe: 'Sync'; readonly editable: boolean };

export interface TaggedClientNote {
  readonly note: ClientNote;
  readonly tag: ClientNoteTag;
}

type PendingNote = TaggedClientNote & { readonly tag: { readonly __tpe: 'New' } };

/** The notes of an opened contact, the oldest first. */
export interface ClientNotes extends PagedList<NoteHistoryQuery, TaggedClientNote> {
  /** Written here and not yet confirmed by the server. */
  readonly pendingNotes: readonly PendingNote[];
  /** Files that will become notes, and those that failed to. */
  readonly uploads: readonly FileUpload[];
}
export const noNotes: ClientNotes = { ...emptyList({}), pendingNotes: [], uploads: [] };

/** A failed edit can be corrected and sent again. */
export const isEditable = (tag: ClientNoteTag): boolean =>
  tag.__tpe === 'Sync' ? tag.editable : tag.__tpe === 'Updated' && tag.error !== undefined;

export const noteOrder: ItemOrder<TaggedClientNote> = {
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

/** A note as the server has it. */
export const synced = (note: ClientNote, { user, now }: Viewer): TaggedClientNote => {
  const editable =
    note.content.__tpe === 'TextNote' && note.by === user && timestampMillis(note.noteId) > now - editWindow;
  return { note, tag: { __tpe: 'Sync', editable } };
};

/** A note that the server sends. An edit of it that the server does not have yet stays. */
export const received = ({ items }: ClientNotes, note: ClientNote, viewer: Viewer): TaggedClientNote => {
  const held = items.find((item) => item.note.noteId === note.noteId);
  return held?.tag.__tpe === 'Updated' && !Equal.equals(held.note.content, note.content)
    ? { note: { ...note, content: held.note.content }, tag: held.tag }
    : synced(note, viewer);
};

/** Puts a pushed note into the list if it belongs there. Older ones than the loaded come with their page. */
export const withPushed = (notes: ClientNotes, note: ClientNote, viewer: Viewer): ClientNotes => {
  const text = notes.query.search?.text;
  if (text !== undefined && !NoteContentSyntax.textOf(note.content)?.includes(text)) {
    return withoutItem(notes, note.noteId, noteOrder);
  }
  const item = received(notes, note, viewer);
  return isReached(notes, item, noteOrder) ? withItem(notes, item, noteOrder) : notes;
};

export const findPending = ({ pendingNotes }: ClientNotes, noteId: NoteId) =>
  pendingNotes.find(({ note }) => note.noteId === noteId);

const pendingTag = (error?: string): PendingNote['tag'] => ({ __tpe: 'New', ...(error !== undefined && { error }) });

export const withPending = (notes: ClientNotes, note: ClientNote): ClientNotes => ({
  ...notes,
  pendingNotes: [...notes.pendingNotes, { note, tag: pendingTag() }],
});

/** A pending note could not be sent, or is sent again. */
export const pendingChanged = (notes: ClientNotes, noteId: NoteId, error?: string): ClientNotes => ({
  ...notes,
  pendingNotes: notes.pendingNotes.map((held) =>
    held.note.noteId === noteId ? { ...held, tag: pendingTag(error) } : held,
  ),
});

/** The server has the new note, under an id of its own. */
export const confirmed = (notes: ClientNotes, localId: NoteId, item: TaggedClientNote): ClientNotes => ({
  ...withItem(notes, item, noteOrder),
  pendingNotes: notes.pendingNotes.filter(({ note }) => note.noteId !== localId),
});

const changeNote = (notes: ClientNotes, noteId: NoteId, change: (held: TaggedClientNote) => TaggedClientNote) => ({
  ...notes,
  items: notes.items.map((held) => (held.note.noteId === noteId ? change(held) : held)),
});

/** Unless a push has shown meanwhile that the server has the edit all the same. */
export const editFailed = (notes: ClientNotes, noteId: NoteId, error: string): ClientNotes =>
  changeNote(notes, noteId, (held) =>
    held.tag.__tpe === 'Updated' ? { ...held, tag: { __tpe: 'Updated', error } } : held,
  );

export const linked = (notes: ClientNotes, noteId: NoteId, linkedTask: TaskId): ClientNotes =>
  changeNote(notes, noteId, (held) => ({ ...held, note: { ...held.note, linkedTask } }));

/** Takes the edit button off notes that have become too old for it. */
export const windowClosed = (notes: ClientNotes, viewer: Viewer): ClientNotes => ({
  ...notes,
  items: notes.items.map((held) => (held.tag.__tpe === 'Sync' ? synced(held.note, viewer) : held)),
});
