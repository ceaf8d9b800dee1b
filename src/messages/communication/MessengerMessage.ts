import { enumeration, family, instant, optional, set, type Type, text } from '../../core/Codec';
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

/** How far a message has come on its way to the customer. */
export const MessengerMessageState = family('MessengerMessageState', {
  Sending: {},
  SentSuccessfully: { at: instant },
  FailedToSend: { error: MessageSendFailureType },
});
export type MessengerMessageState = Type<typeof MessengerMessageState>;

/** One message between a customer on a messenger and the company. */
export const MessengerMessage = family('MessengerMessage', {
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
