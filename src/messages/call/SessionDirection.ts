import { type Type, taggedUnion } from '../../core/Codec';
import { CallLegContext, CustomerCallLegContext } from './CallLegContext';

/** The direction of a call, with its two ends: `Originating` is an outgoing call, `Terminating` an incoming one. */
export const SessionDirection = taggedUnion('SessionDirection', {
  Originating: { from: CustomerCallLegContext, to: CallLegContext },
  Terminating: { from: CallLegContext, to: CustomerCallLegContext },
});
export type SessionDirection = Type<typeof SessionDirection>;
