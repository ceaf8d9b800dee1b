import { Labels } from '../labels/Labels';

/** What the browser's own date and time fields hold, in the device's time zone. */
export type Mode = 'date' | 'time';

/** For screen readers. */
export const fieldName = (mode: Mode): string => (mode === 'date' ? Labels.dateSelect.date : Labels.task.time);

export const write = (mode: Mode, at: number): string => {
  const local = new Date(at - new Date(at).getTimezoneOffset() * 60_000).toISOString();
  return mode === 'date' ? local.slice(0, 10) : local.slice(11, 16);
};

/** The moment `at` with another date or time; undefined while the field is not filled in or out of its range. */
export const read = (mode: Mode, at: number, { value, validity }: HTMLInputElement): number | undefined => {
  if (value === '' || !validity.valid) return undefined;
  const [first = 0, second = 0, third = 0] = value.split(/[-:]/).map(Number);
  const picked = new Date(at);
  return mode === 'date' ? picked.setFullYear(first, second - 1, third) : picked.setHours(first, second);
};
