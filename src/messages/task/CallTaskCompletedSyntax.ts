import type { Member } from '../../core/Codec';
import type { TaskResultType } from './TaskResultType';

/** Returns how long a call took in milliseconds, from the first ring or, if that is unknown, from the answer. */
export const duration = ({
  ringing,
  answered,
  terminated,
}: Member<typeof TaskResultType, 'CallTaskCompleted'>): number =>
  terminated - (ringing ?? ('R' in answered ? answered.R : terminated));
