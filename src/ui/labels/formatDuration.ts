/** Formats a duration in hours and minutes as "01:02", or with seconds as "01:02:03". Can exceed 99 hours. */
export const formatDuration = (milliseconds: number, withSeconds = false) => {
  const seconds = Math.trunc(Math.abs(milliseconds) / 1000);
  const minutes = Math.trunc(seconds / 60);
  const parts = [Math.trunc(minutes / 60), minutes % 60, ...(withSeconds ? [seconds % 60] : [])];
  return (milliseconds < 0 ? '-' : '') + parts.map((part) => String(part).padStart(2, '0')).join(':');
};
