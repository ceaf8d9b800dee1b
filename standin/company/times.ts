export const minute = 60_000;
export const hour = 60 * minute;
export const day = 24 * hour;

/**
 * Returns a time of day, `days` after today. Times of today are written as if it were ten in the morning, and move with
 * the clock, so that only a few tasks are overdue at any hour. None is before midnight.
 */
export const timeOfDay = (days: number, hours: number, minutes = 0) => {
  const date = new Date();
  const now = date.getTime();
  const midnight = date.setHours(0, 0, 0, 0);
  if (days === 0) return Math.max(midnight, now - (now % (15 * minute)) + (hours - 10) * hour + minutes * minute);
  date.setDate(date.getDate() + days);
  return date.setHours(hours, minutes, 0, 0);
};

/** Returns a time in the past. */
export const ago = (milliseconds: number) => Date.now() - milliseconds;
