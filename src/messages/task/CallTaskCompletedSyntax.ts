import type { Member } from '../../core/Codec';
import type { TaskResultType } from './TaskResultType';

/** Returns a call's duration in milliseconds. Includes the ringing if its start is known. */
export const duration = ({
  ringing,
  answered,
  terminated,
}: Member<typeof TaskResultType, 'CallTaskCompleted'>): number =>
  terminated - (ringing ?? ('R' in answered ? answered.R : terminated));
