import { optional, record, type Type, text } from '../../core/Codec';
import { HashTagId } from '../shared/Ids';

export const NoteSearch = record('NoteSearch', { text: optional(text), hashTag: optional(HashTagId) });
export type NoteSearch = Type<typeof NoteSearch>;

/** A filter for a contact's notes. If `search` is absent, all notes match. */
export const NoteHistoryQuery = record('NoteHistoryQuery', { search: optional(NoteSearch) });
export type NoteHistoryQuery = Type<typeof NoteHistoryQuery>;
