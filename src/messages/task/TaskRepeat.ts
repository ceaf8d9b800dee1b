import { enumeration, instant, type Type, taggedUnion } from '../../core/Codec';

export const RepeatPeriod = enumeration('RepeatPeriod', 'Day', 'Week', 'Month', 'Fortnight');
export type RepeatPeriod = Type<typeof RepeatPeriod>;

export const TaskRepeat = taggedUnion('TaskRepeat', {
  RepeatEvery: { repeatPeriod: RepeatPeriod },
  RepeatEveryUntil: { until: instant, repeatPeriod: RepeatPeriod },
  NoRepeat: {},
});
export type TaskRepeat = Type<typeof TaskRepeat>;
