import { enumeration, instant, optional, set, type Type, taggedUnion, text } from '../../core/Codec';
import { CommunicationMessageId, TaskId } from '../shared/Ids';
import { MessageAttachment } from './MessageAttachment';
import { MessageSource } from './MessageSource';

const MessageSendFailureType = enumeration(
  'MessageSendFailureType',
  'InternalError',
  'TooManyRequestsPhone',
  'BroadcastExceededTargets',
  'AttachmentTooBig',
  'ApiRateExceeded',
  'InstantGamePolicyViolation',
  'InvalidFBID',
  'UserNotFound',
  'InvalidStructure',
  'InvalidAppId',
  'InvalidOAuth',
  'OutOfWindow',
  'NotReceiving',
  'NotAvailable',
  'NeedMessagingPermission',
  'NeedPhoneMessagingPermission',
  'PhoneMatchingFeeRequired',
  'InvalidAccountLinkingToken',
  'OnlyPrimaryAndSecondary',
  'SecondaryReceiverDenied',
  'PageRequiresReceivers',
  'UndefinedError',
);

/** The delivery state of a message to a customer. */
export const MessengerMessageState = taggedUnion('MessengerMessageState', {
  Sending: {},
  SentSuccessfully: { at: instant },
  FailedToSend: { error: MessageSendFailureType },
});
export type MessengerMessageState = Type<typeof MessengerMessageState>;

/** A message in a messenger conversation between a customer and the company. */
export const MessengerMessage = taggedUnion('MessengerMessage', {
  IncomingMessengerMessage: {
    messageId: CommunicationMessageId,
    taskId: TaskId,
    sent: instant,
    messageText: optional(text),
    attachments: set(MessageAttachment),
  },
  OutgoingMessengerMessage: {
    messageId: CommunicationMessageId,
    taskId: TaskId,
    messageText: optional(text),
    attachments: set(MessageAttachment),
    from: MessageSource,
    state: MessengerMessageState,
  },
});
export type MessengerMessage = Type<typeof MessengerMessage>;
