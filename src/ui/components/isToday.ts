import { startOfDay } from '../../core/DateTimeUtil';

/** Whether an instant lies on the device's current calendar date. */
export const isToday = (instant: number) => startOfDay(instant) === startOfDay(Date.now());
