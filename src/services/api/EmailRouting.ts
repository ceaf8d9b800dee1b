import { array } from '../../core/Codec';
import { EmailMessage } from '../../messages/email/EmailMessage';
import { EmailPreview } from '../../messages/email/EmailPreview';
import { MailSendRequest } from '../../messages/email/MailSendRequest';
import { CommunicationMessageId, type TaskId } from '../../messages/shared/Ids';
import { MessageSendError } from '../../messages/shared/MessageSendError';
import { type Operations, operation } from './operation';

export const EmailRouting = {
  emailDetail: operation(
    'GET',
    (messageId: CommunicationMessageId, taskId: TaskId) => `email/detail/${messageId}/${taskId}`,
    { answer: EmailMessage },
  ),
  emailReads: operation('GET', (taskId: TaskId) => `email/reads/${taskId}`, { answer: array(CommunicationMessageId) }),
  emailConversation: operation(
    'GET',
    (taskId: TaskId, from?: CommunicationMessageId) => `email/conversation/${taskId}${from ? `/${from}` : ''}`,
    { answer: array(EmailPreview) },
  ),
  markRead: operation(
    'PUT',
    (messageId: CommunicationMessageId, taskId: TaskId) => `email/mark-read/${messageId}/${taskId}`,
    { statuses: { 204: () => undefined } },
  ),
  /** Returns the reason if the server rejects the e-mail, or undefined if it was sent. */
  sendEmail: operation('POST', (taskId: TaskId | undefined) => `email/send${taskId ? `/${taskId}` : ''}`, {
    body: MailSendRequest,
    timeout: 10_000,
    once: true,
    written: true,
    statuses: { 204: (): MessageSendError | undefined => undefined, 400: MessageSendError.read },
  }),
};
export type EmailRouting = Operations<typeof EmailRouting>;
