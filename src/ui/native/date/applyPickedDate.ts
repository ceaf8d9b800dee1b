import { endOfDay, isEndOfDay } from '../../../core/DateTimeUtil';

/**
 * Returns `at` with the picked date or time. The end of a day means "due on this day, without a time". If `at` is the
 * end of a day, a newly picked date therefore becomes the end of the picked day.
 */
export const applyPickedDate = (mode: 'date' | 'time', at: number, picked: Date): number => {
  if (mode === 'time') return new Date(at).setHours(picked.getHours(), picked.getMinutes());
  if (isEndOfDay(at)) return endOfDay(picked.getTime());
  return new Date(at).setFullYear(picked.getFullYear(), picked.getMonth(), picked.getDate());
};
