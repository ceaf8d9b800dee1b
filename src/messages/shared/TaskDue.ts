import { instant, int32, optional, record, type Type } from '../../core/Codec';

export const TaskDue = record('TaskDue', { due: instant, alertBefore: optional(int32) });
export type TaskDue = Type<typeof TaskDue>;
