import { array, optional } from '../../src/core/Codec';
import { EmailMessage, type EmailMessageBody } from '../../src/messages/email/EmailMessage';
import { EmailPreview } from '../../src/messages/email/EmailPreview';
import { MailSendRequest } from '../../src/messages/email/MailSendRequest';
import { CommunicationMessageId, FileId, TaskId } from '../../src/messages/shared/Ids';
import { MessageSendError } from '../../src/messages/shared/MessageSendError';
import { sendEmail } from '../changes/sendEmail';
import type { Company, Email } from '../company/company';
import { done, download, json, known, refuse } from '../reply';
import { path, route } from '../route';

const threadOf = ({ emails }: Company, taskId: TaskId) => known(emails, taskId, 'conversation');

const previewOf = (body: EmailMessageBody) => {
  if (!('body' in body)) return '';
  const text =
    body.__tpe === 'HtmlBody' ? body.body.replace(/<blockquote>.*/s, '').replace(/<[^>]*>/g, ' ') : body.body;
  return text
    .replace(/[#*\s]+/g, ' ')
    .trim()
    .slice(0, 140);
};
const preview = ({ message, sent }: Email): EmailPreview => {
  const { mailId, subject, from, sendState, hashTags, attachments, emailMessageBody } = message;
  return {
    mailId,
    sent,
    subject,
    preview: previewOf(emailMessageBody),
    from,
    ...(sendState && { sendState }),
    ...(attachments.length > 0 && { hasAttachment: attachments.length }),
    hashTags,
  };
};

export const emails = [
  // The newest first; from an e-mail on, when one is named.
  route({
    method: 'GET',
    path: path`/email/conversation/${TaskId}/${optional(CommunicationMessageId)}`,
    answer: ({ company, at: [taskId, from] }) => {
      const thread = [...threadOf(company, taskId).values()].reverse();
      const start = from ? thread.findIndex(({ message }) => message.mailId === from) : 0;
      return start === -1
        ? refuse(404, 'No such e-mail in this conversation')
        : json(array(EmailPreview), thread.slice(start).map(preview));
    },
  }),
  route({
    method: 'GET',
    path: path`/email/reads/${TaskId}`,
    answer: ({ company, person, at: [taskId] }) => {
      const read = [...threadOf(company, taskId)].filter(([, { readBy }]) => readBy.has(person.id));
      return json(
        array(CommunicationMessageId),
        read.map(([mailId]) => mailId),
      );
    },
  }),
  route({
    method: 'GET',
    path: path`/email/detail/${CommunicationMessageId}/${TaskId}`,
    answer: ({ company, at: [mailId, taskId] }) =>
      json(EmailMessage, known(threadOf(company, taskId), mailId, 'e-mail').message),
  }),
  route({
    method: 'PUT',
    path: path`/email/mark-read/${CommunicationMessageId}/${TaskId}`,
    answer: ({ company, person, at: [mailId, taskId] }) => {
      const thread = threadOf(company, taskId);
      const email = known(thread, mailId, 'e-mail');
      const readBy = new Set([...email.readBy, person.id]);
      company.emails.set(taskId, new Map([...thread, [mailId, { ...email, readBy }]]));
      return done;
    },
  }),
  route({
    method: 'POST',
    path: path`/email/send/${optional(TaskId)}`,
    body: MailSendRequest,
    answer: ({ company, person, at: [taskId], body }) => {
      const error = sendEmail(company, person, body, taskId);
      return error ? { ...json(MessageSendError, error), status: 400 } : done;
    },
  }),
  route({
    method: 'GET',
    path: path`/email/attachment/${FileId}`,
    access: 'file',
    answer: ({ company, at: [fileId] }) => {
      const threads = [...company.emails.values()].flatMap((thread) => [...thread.values()]);
      const isAttached = threads.some(({ message }) => message.attachments.some((file) => file.fileId === fileId));
      return isAttached ? download(known(company.files, fileId, 'file')) : refuse(404, 'No such attachment');
    },
  }),
];
