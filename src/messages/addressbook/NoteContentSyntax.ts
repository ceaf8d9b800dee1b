import type { NoteContent } from './NoteContent';

/** The text in which a note is searched. Files have none. */
export const textOf = (content: NoteContent): string | undefined =>
  content.__tpe === 'TextNote' ? content.textContent.content : undefined;
