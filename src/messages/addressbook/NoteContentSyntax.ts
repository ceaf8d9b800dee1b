import type { NoteContent } from './NoteContent';

/** Returns the searchable text of a note, or undefined if the note is a file. */
export const textOf = (content: NoteContent): string | undefined =>
  content.__tpe === 'TextNote' ? content.textContent.content : undefined;
