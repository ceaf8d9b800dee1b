import { boolean, optional, record, type Type, text } from '../../core/Codec';

/** Selects the tasks of a contact to load. */
export const TaskHistoryQuery = record('TaskHistoryQuery', { fullText: optional(text), withRelated: boolean });
export type TaskHistoryQuery = Type<typeof TaskHistoryQuery>;
