import { optional, record, type Type, text } from '../../core/Codec';
import { HashTagId } from '../shared/Ids';

export const NoteSearch = record('NoteSearch', { text: optional(text), hashTag: optional(HashTagId) });
export type NoteSearch = Type<typeof NoteSearch>;

/** Selects the notes of a contact to load. Without `search`, all of them. */
export const NoteHistoryQuery = record('NoteHistoryQuery', { search: optional(NoteSearch) });
export type NoteHistoryQuery = Type<typeof NoteHistoryQuery>;
