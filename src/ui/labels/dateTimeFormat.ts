const twoDigits = (value: number) => (value < 10 ? `0${value}` : String(value));

const formatTime = (at: number, withSeconds = false) => {
  const time = new Date(at);
  const parts = [time.getHours(), time.getMinutes(), ...(withSeconds ? [time.getSeconds()] : [])];
  return parts.map(twoDigits).join(':');
};

/** Formats dates and times in the device's time zone. Only the format of dates depends on the language. */
export const dateTimeFormat = (date: (day: string, month: string, year: number) => string) => ({
  twoDigits,
  formatTime,
  formatDate: (at: number, withTime = false) => {
    const on = new Date(at);
    const dateText = date(twoDigits(on.getDate()), twoDigits(on.getMonth() + 1), on.getFullYear());
    return withTime ? `${dateText} ${formatTime(at)}` : dateText;
  },
});
