import { family, type Type } from '../../core/Codec';
import { idOf, nameOf } from '../../core/Id';
import { FileId } from './Ids';

/** Why the service rejects an e-mail. */
export const MessageSendError = family('MessageSendError', {
  InvalidReplyMessage: { messageId: idOf('EmailMessage') },
  InvalidEmail: { mail: nameOf('Email') },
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
export const ServerError = family('ServerError', { CouldNotFindAccount, RemoteServerUnavailable });
export type ServerError = Type<typeof ServerError>;
