export const minute = 60_000;
export const hour = 60 * minute;
export const day = 24 * hour;

/** A time of day some days from today. */
export const at = (days: number, hours: number, minutes = 0) => {
  const date = new Date();
  date.setDate(date.getDate() + days);
  return date.setHours(hours, minutes, 0, 0);
};

/** For what has happened already, however early in the day the service starts. */
export const ago = (milliseconds: number) => Date.now() - milliseconds;
