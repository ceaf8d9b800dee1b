import type { NoteContent } from './NoteContent';

/** Returns the text of a note for searching, or undefined if the note is a file. */
export const textOf = (content: NoteContent): string | undefined =>
  content.__tpe === 'TextNote' ? content.textContent.content : undefined;
