import { Labels } from '../labels/Labels';
import { withPicked } from './withPicked';

/** The type of a browser's input field. Its value is in the device's time zone. */
export type Mode = 'date' | 'time';

/** The maximum of a date field. Without it, browsers accept years with more than four digits. */
export const latestDate = '9999-12-31';

/** The name of the field for screen readers. */
export const fieldName = (mode: Mode): string => (mode === 'date' ? Labels.dateSelect.date : Labels.task.time);

/** Formats `at` as the value of an input field. */
export const write = (mode: Mode, at: number): string => {
  const local = new Date(at - new Date(at).getTimezoneOffset() * 60_000).toISOString();
  return mode === 'date' ? local.slice(0, 10) : local.slice(11, 16);
};

/** Returns `at` with its date or time replaced by the value of an input field, which must not be empty. */
export const read = (mode: Mode, at: number, { value }: HTMLInputElement): number =>
  withPicked(mode, at, new Date(mode === 'date' ? `${value}T12:00` : `2000-01-01T${value}`));
