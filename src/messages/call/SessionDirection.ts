import { type Type, taggedUnion } from '../../core/Codec';
import { CallLegContext, CustomerCallLegContext } from './CallLegContext';

/** The direction of a call, and its two parties. `Originating` calls are outgoing, `Terminating` calls are incoming. */
export const SessionDirection = taggedUnion('SessionDirection', {
  Originating: { from: CustomerCallLegContext, to: CallLegContext },
  Terminating: { from: CallLegContext, to: CustomerCallLegContext },
});
export type SessionDirection = Type<typeof SessionDirection>;
