import { Labels } from '../labels/Labels';
import { withPicked } from './withPicked';

/** What the browser's own date and time fields hold, in the device's time zone. */
export type Mode = 'date' | 'time';

/** Else a browser takes years of more digits. */
export const latestDate = '9999-12-31';

/** For screen readers. */
export const fieldName = (mode: Mode): string => (mode === 'date' ? Labels.dateSelect.date : Labels.task.time);

export const write = (mode: Mode, at: number): string => {
  const local = new Date(at - new Date(at).getTimezoneOffset() * 60_000).toISOString();
  return mode === 'date' ? local.slice(0, 10) : local.slice(11, 16);
};

/** The moment `at` with the date or time of a field that is filled in. */
export const read = (mode: Mode, at: number, { value }: HTMLInputElement): number =>
  withPicked(mode, at, new Date(mode === 'date' ? `${value}T12:00` : `2000-01-01T${value}`));
