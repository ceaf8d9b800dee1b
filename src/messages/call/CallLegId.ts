import { record, type Type, text } from '../../core/Codec';
import { CallSessionId } from '../shared/Ids';

/** One leg of a call; the tag tells the legs of a session apart. */
export const CallLegId = record('CallLegId', { sessionId: CallSessionId, tag: text });
export type CallLegId = Type<typeof CallLegId>;
