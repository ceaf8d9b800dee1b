import { enumeration, instant, int32, type Type, taggedUnion } from '../../core/Codec';

/** The period that a statistic covers. */
export const SourceInterval = taggedUnion('SourceInterval', {
  Period: { period: enumeration('TimePeriod', 'Shift', 'Day', 'Week', 'Month'), delta: int32, size: int32 },
  ExactInterval: { from: instant, to: instant },
  Total: {},
});
export type SourceInterval = Type<typeof SourceInterval>;
