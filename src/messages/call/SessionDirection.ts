import { family, type Type } from '../../core/Codec';
import { CallLegContext, CustomerCallLegContext } from './CallLegContext';

/** Which way a call went, told by its two ends. */
export const SessionDirection = family('SessionDirection', {
  Originating: { from: CustomerCallLegContext, to: CallLegContext },
  Terminating: { from: CallLegContext, to: CustomerCallLegContext },
});
export type SessionDirection = Type<typeof SessionDirection>;
