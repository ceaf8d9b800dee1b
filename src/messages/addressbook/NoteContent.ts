import { family, record, set, type Type } from '../../core/Codec';
import { ClientFileContent, ClientTextContent } from '../shared/ClientMessageContent';
import { HashTag } from '../shared/HashTag';

export const TextNote = record('TextNote', { textContent: ClientTextContent, hashTags: set(HashTag) });
export type TextNote = Type<typeof TextNote>;

export const FileNote = record('FileNote', { fileContent: ClientFileContent });
export type FileNote = Type<typeof FileNote>;

/** What a note on a contact holds. A request carries the member alone, since its path tells the kind. */
export const NoteContent = family('NoteContent', { TextNote, FileNote });
export type NoteContent = Type<typeof NoteContent>;
