import { enumeration, family, instant, type Type } from '../../core/Codec';

export const RepeatPeriod = enumeration('RepeatPeriod', 'Day', 'Week', 'Month', 'Fortnight');
export type RepeatPeriod = Type<typeof RepeatPeriod>;

export const TaskRepeat = family('TaskRepeat', {
  RepeatEvery: { repeatPeriod: RepeatPeriod },
  RepeatEveryUntil: { until: instant, repeatPeriod: RepeatPeriod },
  NoRepeat: {},
});
export type TaskRepeat = Type<typeof TaskRepeat>;
