import { record, type Type } from '../../core/Codec';
import { CxId } from '../shared/Ids';

/** The server's first message on a push connection: the id of that connection. */
export const ConnectionId = record('ConnectionId', { cxId: CxId });
export type ConnectionId = Type<typeof ConnectionId>;
