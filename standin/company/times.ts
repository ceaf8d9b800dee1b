export const minute = 60_000;
export const hour = 60 * minute;
export const day = 24 * hour;

/** Returns a time of day, `days` after today. */
export const timeOfDay = (days: number, hours: number, minutes = 0) => {
  const date = new Date();
  date.setDate(date.getDate() + days);
  return date.setHours(hours, minutes, 0, 0);
};

/** Returns a time in the past. Unlike `timeOfDay` for today, this also works early in the day. */
export const ago = (milliseconds: number) => Date.now() - milliseconds;
