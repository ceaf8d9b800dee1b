import { record, type Type, text } from '../../core/Codec';
import { CallSessionId } from '../shared/Ids';

/** The id of a call leg. `tag` distinguishes the legs of one session. */
export const CallLegId = record('CallLegId', { sessionId: CallSessionId, tag: text });
export type CallLegId = Type<typeof CallLegId>;
