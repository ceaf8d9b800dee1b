import type { Member } from '../../core/Codec';
import type { TaskResultType } from './TaskResultType';

/** Milliseconds from the first ringing, or else from the answer, to the end. */
export const duration = ({
  ringing,
  answered,
  terminated,
}: Member<typeof TaskResultType, 'CallTaskCompleted'>): number =>
  terminated - (ringing ?? ('R' in answered ? answered.R : terminated));
