import { Labels } from '../../labels/Labels';
import { applyPickedDate } from './applyPickedDate';

/** The `type` of an HTML input field. The field's value is in the device's time zone. */
export type PickerMode = 'date' | 'time';

/** The maximum of a date field. Without it, browsers accept years with more than four digits. */
export const latestDate = '9999-12-31';

/** The name of the field for screen readers. */
export const getFieldLabel = (mode: PickerMode): string =>
  mode === 'date' ? Labels.dateSelect.date : Labels.task.time;

/** Formats `at` as the value of an input field. */
export const toFieldValue = (mode: PickerMode, at: number): string => {
  const local = new Date(at - new Date(at).getTimezoneOffset() * 60_000).toISOString();
  return mode === 'date' ? local.slice(0, 10) : local.slice(11, 16);
};

/** Returns `at` with its date or time replaced by the value of an input field, which must not be empty. */
export const fromFieldValue = (mode: PickerMode, at: number, { value }: HTMLInputElement): number =>
  applyPickedDate(mode, at, new Date(mode === 'date' ? `${value}T12:00` : `2000-01-01T${value}`));
