import { type Type, taggedUnion } from '../../core/Codec';
import { idCodecOf, nameCodecOf } from '../../core/Id';
import { FileId } from './Ids';

/** Why the service has rejected an e-mail, or could not deliver it. */
export const MessageSendError = taggedUnion('MessageSendError', {
  InvalidReplyMessage: { messageId: idCodecOf('EmailMessage') },
  InvalidEmail: { mail: nameCodecOf('Email') },
  CouldNotProcessBody: {},
  DoesNotHaveSkill: {},
  InvalidAttachment: { fileId: FileId },
  CouldNotFindConversation: {},
  RemoteServerUnavailable: {},
  CouldNotFindAccount: {},
  NoDestination: {},
});
export type MessageSendError = Type<typeof MessageSendError>;

const { CouldNotFindAccount, RemoteServerUnavailable } = MessageSendError.members;
/** Why a mail account cannot send or receive. */
export const ServerError = taggedUnion('ServerError', { CouldNotFindAccount, RemoteServerUnavailable });
export type ServerError = Type<typeof ServerError>;
