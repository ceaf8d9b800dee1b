/** Returns "01:02", or "01:02:03" with seconds, in every language. Hours can have more than two digits. */
export const formatDuration = (milliseconds: number, withSeconds = false) => {
  const seconds = Math.trunc(Math.abs(milliseconds) / 1000);
  const minutes = Math.trunc(seconds / 60);
  const parts = [Math.trunc(minutes / 60), minutes % 60, ...(withSeconds ? [seconds % 60] : [])];
  return (milliseconds < 0 ? '-' : '') + parts.map((part) => String(part).padStart(2, '0')).join(':');
};
