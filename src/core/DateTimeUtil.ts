/** The limits of days in the time zone of the device, in Unix milliseconds. */

/** Returns the start of a day, or of the day `daysBefore` days earlier. */
export const startOfDay = (instant: number, daysBefore = 0) => new Date(instant).setHours(-24 * daysBefore, 0, 0, 0);
/** Returns the end of a day, based on the next day: where clocks go back at midnight, the last hour occurs twice. */
export const endOfDay = (instant: number) => new Date(instant).setHours(24, 0, 0, 0) - 1;

/**
 * Whether an instant means "some time on this day", which is stored as 23:59:59.999. Where the last hour of a day
 * occurs twice, other clients use its first occurrence, so both count.
 */
export const isEndOfDay = (instant: number) =>
  instant === endOfDay(instant) || instant === new Date(instant).setHours(23, 59, 59, 999);
