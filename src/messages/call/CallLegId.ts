import { record, type Type, text } from '../../core/Codec';
import { CallSessionId } from '../shared/Ids';

/** Identifies a call leg, which connects one party to a call. `tag` distinguishes the legs of the same call. */
export const CallLegId = record('CallLegId', { sessionId: CallSessionId, tag: text });
export type CallLegId = Type<typeof CallLegId>;
