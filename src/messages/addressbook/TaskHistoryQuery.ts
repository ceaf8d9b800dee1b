import { boolean, optional, record, type Type, text } from '../../core/Codec';

/** Which tasks of a contact are wanted. */
export const TaskHistoryQuery = record('TaskHistoryQuery', { fullText: optional(text), withRelated: boolean });
export type TaskHistoryQuery = Type<typeof TaskHistoryQuery>;
