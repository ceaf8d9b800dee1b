import { array } from '../../core/Codec';
import { EmailMessage } from '../../messages/email/EmailMessage';
import { EmailPreview } from '../../messages/email/EmailPreview';
import { MailSendRequest } from '../../messages/email/MailSendRequest';
import { CommunicationMessageId, type TaskId } from '../../messages/shared/Ids';
import { MessageSendError } from '../../messages/shared/MessageSendError';
import { defineOperation, type Operations } from './operation';

export const EmailRouting = {
  emailDetail: defineOperation(
    'GET',
    (messageId: CommunicationMessageId, taskId: TaskId) => `email/detail/${messageId}/${taskId}`,
    { responseCodec: EmailMessage },
  ),
  emailReads: defineOperation('GET', (taskId: TaskId) => `email/reads/${taskId}`, {
    responseCodec: array(CommunicationMessageId),
  }),
  emailConversation: defineOperation(
    'GET',
    (taskId: TaskId, from?: CommunicationMessageId) => `email/conversation/${taskId}${from ? `/${from}` : ''}`,
    { responseCodec: array(EmailPreview) },
  ),
  markRead: defineOperation(
    'PUT',
    (messageId: CommunicationMessageId, taskId: TaskId) => `email/mark-read/${messageId}/${taskId}`,
    { decodersByStatus: { 204: () => undefined } },
  ),
  /** Returns the reason if the server rejects the e-mail, or undefined if it was sent. */
  sendEmail: defineOperation('POST', (taskId: TaskId | undefined) => `email/send${taskId ? `/${taskId}` : ''}`, {
    body: MailSendRequest,
    timeout: 10_000,
    once: true,
    hasUserInput: true,
    decodersByStatus: { 204: (): MessageSendError | undefined => undefined, 400: MessageSendError.read },
  }),
};
export type EmailRouting = Operations<typeof EmailRouting>;
