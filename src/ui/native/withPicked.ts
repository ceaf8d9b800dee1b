import { endOfDay, isEndOfDay } from '../../core/DateTimeUtil';

/** The moment `at` with the picked date or time. What the picker does not show stays: a due time may mean "that day". */
export const withPicked = (mode: 'date' | 'time', at: number, picked: Date): number => {
  if (mode === 'time') return new Date(at).setHours(picked.getHours(), picked.getMinutes());
  if (isEndOfDay(at)) return endOfDay(picked.getTime());
  return new Date(at).setFullYear(picked.getFullYear(), picked.getMonth(), picked.getDate());
};
