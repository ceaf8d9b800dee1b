/** Instants of the device's own time zone, in Unix milliseconds. */

const at =
  (...time: readonly [number, number, number, number]) =>
  (instant: number) =>
    new Date(instant).setHours(...time);

export const startOfDay = at(0, 0, 0, 0);
export const endOfDay = at(23, 59, 59, 999);

/** The last millisecond of a day stands for "some time on this day". */
export const isEndOfDay = (instant: number) => instant === endOfDay(instant);
