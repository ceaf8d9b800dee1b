/** The start and end of days in the time zone of the device. All instants are in Unix milliseconds. */

/** Returns the start of the day that contains `instant`, or of the day `daysBefore` days earlier. */
export const startOfDay = (instant: number, daysBefore = 0) => new Date(instant).setHours(-24 * daysBefore, 0, 0, 0);
/**
 * Returns the last millisecond of the day that contains `instant`. Calculated from the start of the next day, because
 * 23:59 occurs twice on a day when the clocks go back at midnight.
 */
export const endOfDay = (instant: number) => new Date(instant).setHours(24, 0, 0, 0) - 1;

/**
 * Whether an instant stands for a date without a time, which is stored as 23:59:59.999. If the clocks go back at
 * midnight, that time occurs twice. Other clients may store the first occurrence, so both are recognised.
 */
export const isEndOfDay = (instant: number) =>
  instant === endOfDay(instant) || instant === new Date(instant).setHours(23, 59, 59, 999);
