import { record, set, type Type, taggedUnion } from '../../core/Codec';
import { ClientFileContent, ClientTextContent } from '../shared/ClientMessageContent';
import { HashTag } from '../shared/HashTag';

export const TextNote = record('TextNote', { textContent: ClientTextContent, hashTags: set(HashTag) });
export type TextNote = Type<typeof TextNote>;

export const FileNote = record('FileNote', { fileContent: ClientFileContent });
export type FileNote = Type<typeof FileNote>;

/** The content of a note on a contact. Requests omit `__tpe`, because text and file notes have different URL paths. */
export const NoteContent = taggedUnion('NoteContent', { TextNote, FileNote });
export type NoteContent = Type<typeof NoteContent>;
