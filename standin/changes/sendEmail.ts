import type { Id, Name } from '../../src/core/Id';
import { isEmail } from '../../src/core/isEmail';
import type { CommunicationEndPoint } from '../../src/messages/communication/CommunicationEndPoint';
import type { EmailMessage, EmailMessageBody } from '../../src/messages/email/EmailMessage';
import type { MailSendRequest } from '../../src/messages/email/MailSendRequest';
import * as MailAccountSyntax from '../../src/messages/gateway/MailAccountSyntax';
import type { ClientFileContent } from '../../src/messages/shared/ClientMessageContent';
import type { CommunicationMessageId, FileId, TaskId } from '../../src/messages/shared/Ids';
import type { MessageSendError } from '../../src/messages/shared/MessageSendError';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import type { TaskType } from '../../src/messages/task/TaskType';
import { taskDefaults } from '../../src/messages/task/taskDefaults';
import type { UserInfo } from '../../src/messages/user/UserInfo';
import type { Company, Email, MailAccount } from '../company/company';
import { ccId } from '../company/configuration';
import { newId } from '../company/newId';
import { day } from '../company/times';
import { canSeeTask } from '../getVisibleTask';
import { later } from '../later';
import { notify, toRequestOwner } from './notify';
import { findOrAddContact } from './putContact';
import { putTask } from './putTask';

const escaped = (text: string) =>
  text.replace(/[&<>]/g, (character) => ({ '&': '&amp;', '<': '&lt;', '>': '&gt;' })[character]!);
const asHtml = (text: string) => `<p>${escaped(text).replaceAll('\n', '<br>')}</p>`;

const htmlOf = (body: EmailMessageBody) => {
  if (body.__tpe === 'HtmlBody') return body.body;
  return 'body' in body ? asHtml(body.body) : '';
};

/** Quotes an HTML e-mail so that its styles for the whole page affect only the quote, not the reply. */
const quoteHtml = (html: string) => {
  const inner = html
    .replace(/<(\/?)(?:html|body)\b/gi, '<$1div')
    .replace(/(?<![.#\w-])(?:html|body)(?![\w-])(?=[^<>{}]*\{)/gi, 'blockquote');
  return `<blockquote>${inner}</blockquote>`;
};

/** Returns all e-mails of the tasks that a user may see. */
export const getVisibleEmails = ({ emails, tasks }: Company, person: UserInfo): readonly Email[] =>
  [...emails].flatMap(([taskId, thread]) => (canSeeTask(person, tasks.get(taskId)!) ? [...thread.values()] : []));
const findEmail = (company: Company, person: UserInfo, mailId: CommunicationMessageId) =>
  getVisibleEmails(company, person).find(({ message }) => message.mailId === mailId);

const addressesOf = ({ to, cc, bcc }: MailSendRequest) => [...to, ...cc, ...bcc];

/** Returns why an e-mail cannot be sent, or undefined if it can. */
const errorIn = (
  company: Company,
  person: UserInfo,
  request: MailSendRequest,
  account: MailAccount | undefined,
  taskId: TaskId | undefined,
): MessageSendError | undefined => {
  const { previousMail, attachments, mailAttachments, plaintextBody, htmlBody = plaintextBody } = request;
  const addresses = addressesOf(request);
  const mail = addresses.find((address) => !isEmail(address));
  const fileId = [...attachments, ...mailAttachments.map((file) => file.fileId)].find((id) => !company.files.has(id));
  if (!account) return { __tpe: 'CouldNotFindAccount' };
  if (!MailAccountSyntax.isUsableBy(account, person)) return { __tpe: 'DoesNotHaveSkill' };
  if (addresses.length === 0) return { __tpe: 'NoDestination' };
  if (mail !== undefined) {
    return { __tpe: 'InvalidEmail', mail: mail as Name<'Email'> };
  }
  if (htmlBody.trim() === '') return { __tpe: 'CouldNotProcessBody' };
  if (fileId) return { __tpe: 'InvalidAttachment', fileId };
  if (previousMail && !findEmail(company, person, previousMail.messageId)) {
    return { __tpe: 'InvalidReplyMessage', messageId: previousMail.messageId as Id as Id<'EmailMessage'> };
  }
  const isThere = !taskId || (company.emails.has(taskId) && canSeeTask(person, company.tasks.get(taskId)!));
  return isThere ? undefined : { __tpe: 'CouldNotFindConversation' };
};

/** Creates the e-mail that the recipients get, with signature, quoted e-mail and attachments. */
const compose = (
  company: Company,
  request: MailSendRequest,
  { gwId, address, signature }: MailAccount,
  named: Pick<EmailMessage, 'mailId' | 'taskId'>,
  person: UserInfo,
): EmailMessage => {
  const { subject, plaintextBody, htmlBody, previousMail, addSignature, attachments, mailAttachments } = request;
  const previous = previousMail && findEmail(company, person, previousMail.messageId)?.message;
  const recipient = (email: string): CommunicationEndPoint => ({
    __tpe: 'ContactEndPoint',
    contactId: findOrAddContact(company, { email }).id,
    abId: ccId,
    source: { __tpe: 'EmailSource', email: email as Name<'Email'> },
  });
  const fileOf = (fileId: FileId, contentId?: string): ClientFileContent => {
    const { fileName, mimeType, bytes } = company.files.get(fileId)!;
    return { fileName, mimeType, size: bytes.length, fileId, ...(contentId && { contentId }) };
  };
  const body = [
    htmlBody ?? asHtml(plaintextBody),
    addSignature ? asHtml(signature) : '',
    previous && previousMail?.blockQuote ? quoteHtml(htmlOf(previous.emailMessageBody)) : '',
  ];
  return {
    ...named,
    subject,
    from: { __tpe: 'UserEndPoint', userId: person.id, source: { __tpe: 'EmailGatewaySource', gwId, account: address } },
    destination: new Map([
      ['To', request.to.map(recipient)],
      ['Cc', request.cc.map(recipient)],
      ['Bcc', request.bcc.map(recipient)],
    ]),
    emailMessageBody: { __tpe: 'HtmlBody', body: body.join('') },
    attachments: [
      ...attachments.map((fileId) => fileOf(fileId)),
      ...mailAttachments.map(({ fileId, contentId }) => fileOf(fileId, contentId)),
      // Inline pictures of the previous e-mail are always attached, its other files only on request.
      ...(previous?.attachments ?? []).filter(({ contentId }) => previousMail?.attachments || contentId),
    ],
    sendState: { __tpe: 'Sending' },
    hashTags: [],
  };
};

/** Sends an e-mail in an existing task, or in a new one. Returns an error if the e-mail cannot be sent. */
export const sendEmail = (
  company: Company,
  person: UserInfo,
  request: MailSendRequest,
  existing: TaskId | undefined,
): MessageSendError | undefined => {
  const account = company.mailAccounts.find(({ address, gwId }) => address === request.from && gwId === request.gw);
  const error = errorIn(company, person, request, account, existing);
  if (error || !account) return error;

  const [taskId, mailId]: readonly [TaskId, CommunicationMessageId] = [existing ?? newId(), newId()];
  const message = compose(company, request, account, { mailId, taskId }, person);
  const email: Email = { message, sent: Date.now(), readBy: new Set([person.id]) };
  const put = (version: Email) =>
    company.emails.set(taskId, new Map([...(company.emails.get(taskId) ?? []), [mailId, version]]));
  put(email);
  later(1500, () => put({ ...email, message: { ...message, sendState: { __tpe: 'SendOk', at: Date.now() } } }));

  const by = toRequestOwner(person.id);
  const customer = findOrAddContact(company, { email: addressesOf(request)[0]! });
  const task: ClientUserTask = company.tasks.get(taskId) ?? {
    ...taskDefaults,
    id: taskId,
    label: request.subject,
    owner: { ...by, contact: [ccId, customer.id] },
    assignee: { __tpe: 'Assigned', userId: person.id },
    assignableTo: { __tpe: 'Skills', skill: new Set([account.skill]) },
    due: { due: email.sent + 2 * day },
    ...(account.workspaceId && { workspaceId: account.workspaceId }),
    tpe: { __tpe: 'EmailCommunicationTask', firstMessageId: mailId, lastMessageId: mailId, lastIsOutgoing: true },
  };
  putTask(company, { ...task, tpe: { ...task.tpe, lastMessageId: mailId, lastIsOutgoing: true } as TaskType });
  const update = { __tpe: 'MessageAppended', messageId: mailId, outgoing: true, botHandled: false } as const;
  notify(company, task, by, { __tpe: 'TaskConversationUpdated', by, update });
  return undefined;
};
