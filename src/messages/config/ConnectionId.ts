import { record, type Type } from '../../core/Codec';
import { CxId } from '../shared/Ids';

/** Tells a client which push connection is its own. */
export const ConnectionId = record('ConnectionId', { cxId: CxId });
export type ConnectionId = Type<typeof ConnectionId>;
