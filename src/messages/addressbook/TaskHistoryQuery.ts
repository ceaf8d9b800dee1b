import { boolean, optional, record, type Type, text } from '../../core/Codec';

/** A filter for a contact's tasks. `withRelated` includes the tasks of related contacts. */
export const TaskHistoryQuery = record('TaskHistoryQuery', { fullText: optional(text), withRelated: boolean });
export type TaskHistoryQuery = Type<typeof TaskHistoryQuery>;
