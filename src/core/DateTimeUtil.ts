/** Instants of the device's own time zone, in Unix milliseconds. */

/** Also of a day that many days before. */
export const startOfDay = (instant: number, daysBefore = 0) => new Date(instant).setHours(-24 * daysBefore, 0, 0, 0);
/** Where summer time ends at midnight, the hour before it comes twice: only the next day tells when this one ends. */
export const endOfDay = (instant: number) => new Date(instant).setHours(24, 0, 0, 0) - 1;

/** The last millisecond of a day stands for "some time on this day". Of an hour that comes twice, others mean the first. */
export const isEndOfDay = (instant: number) =>
  instant === endOfDay(instant) || instant === new Date(instant).setHours(23, 59, 59, 999);
