import { instant, type Type, taggedUnion } from '../../core/Codec';
import { MessageSendError } from '../shared/MessageSendError';

/** The delivery state of an outgoing message. */
export const ClientSendState = taggedUnion('ClientSendState', {
  Sending: {},
  SendFailed: { err: MessageSendError, at: instant },
  SendOk: { at: instant },
  Seen: { sentAt: instant, seenAt: instant },
});
export type ClientSendState = Type<typeof ClientSendState>;
