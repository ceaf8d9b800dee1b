import { array, optional } from '../../src/core/Codec';
import { EmailMessage, type EmailMessageBody } from '../../src/messages/email/EmailMessage';
import { EmailPreview } from '../../src/messages/email/EmailPreview';
import { MailSendRequest } from '../../src/messages/email/MailSendRequest';
import { CommunicationMessageId, FileId, TaskId } from '../../src/messages/shared/Ids';
import { MessageSendError } from '../../src/messages/shared/MessageSendError';
import { decodeCharacterReferences } from '../../src/ui/native/email/cleanHtml';
import { getVisibleEmails, sendEmail } from '../changes/sendEmail';
import type { Email } from '../company/company';
import { getVisibleTask } from '../getVisibleTask';
import { download, getOrRefuse, json, noContent, refuse } from '../reply';
import { path, route } from '../route';

const threadOf = (request: Parameters<typeof getVisibleTask>[0], taskId: TaskId) =>
  getOrRefuse(request.company.emails, getVisibleTask(request, taskId).id, 'conversation');

const getPreviewText = (body: EmailMessageBody) => {
  if (!('body' in body)) return '';
  const text =
    body.__tpe === 'HtmlBody'
      ? decodeCharacterReferences(
          body.body
            .replace(/<(head|style|script)\b.*?<\/\1>|<!--.*?-->|<blockquote\b.*<\/blockquote>/gis, '')
            .replace(/<[^>]*>/g, ' '),
        )
      : body.body;
  const words = text.replace(/[#*\s]+/g, ' ').trim();
  return words.length > 140 ? words.slice(0, 140).replace(/ \S*$/, ' …') : words;
};
const preview = ({ message, sent }: Email): EmailPreview => {
  const { mailId, subject, from, sendState, hashTags, attachments, emailMessageBody } = message;
  return {
    mailId,
    sent,
    subject,
    preview: getPreviewText(emailMessageBody),
    from,
    ...(sendState && { sendState }),
    ...(attachments.length > 0 && { hasAttachment: attachments.length }),
    hashTags,
  };
};

export const emails = [
  // Returns e-mails newest first. If the path names an e-mail, the list starts with that one.
  route({
    method: 'GET',
    path: path`/email/conversation/${TaskId}/${optional(CommunicationMessageId)}`,
    respond: (request) => {
      const [taskId, from] = request.pathValues;
      const thread = [...threadOf(request, taskId).values()].reverse();
      const start = from ? thread.findIndex(({ message }) => message.mailId === from) : 0;
      return start === -1
        ? refuse(404, 'No such e-mail in this conversation')
        : json(array(EmailPreview), thread.slice(start).map(preview));
    },
  }),
  route({
    method: 'GET',
    path: path`/email/reads/${TaskId}`,
    respond: (request) => {
      const read = [...threadOf(request, request.pathValues[0])].filter(([, { readBy }]) =>
        readBy.has(request.person.id),
      );
      return json(
        array(CommunicationMessageId),
        read.map(([mailId]) => mailId),
      );
    },
  }),
  route({
    method: 'GET',
    path: path`/email/detail/${CommunicationMessageId}/${TaskId}`,
    respond: (request) => {
      const [mailId, taskId] = request.pathValues;
      return json(EmailMessage, getOrRefuse(threadOf(request, taskId), mailId, 'e-mail').message);
    },
  }),
  route({
    method: 'PUT',
    path: path`/email/mark-read/${CommunicationMessageId}/${TaskId}`,
    respond: (request) => {
      const { company, person, pathValues } = request;
      const [mailId, taskId] = pathValues;
      const thread = threadOf(request, taskId);
      const email = getOrRefuse(thread, mailId, 'e-mail');
      const readBy = new Set([...email.readBy, person.id]);
      company.emails.set(taskId, new Map([...thread, [mailId, { ...email, readBy }]]));
      return noContent;
    },
  }),
  route({
    method: 'POST',
    path: path`/email/send/${optional(TaskId)}`,
    body: MailSendRequest,
    respond: ({ company, person, pathValues: [taskId], body }) => {
      const error = sendEmail(company, person, body, taskId);
      return error ? { ...json(MessageSendError, error), status: 400 } : noContent;
    },
  }),
  route({
    method: 'GET',
    path: path`/email/attachment/${FileId}`,
    access: 'file',
    respond: ({ company, person, pathValues: [fileId] }) => {
      const emails = getVisibleEmails(company, person);
      const isAttached = emails.some(({ message }) => message.attachments.some((file) => file.fileId === fileId));
      return isAttached ? download(getOrRefuse(company.files, fileId, 'file')) : refuse(404, 'No such attachment');
    },
  }),
];
