import type { Name } from '../../src/core/Id';
import type { ClientSendState } from '../../src/messages/communication/ClientSendState';
import type { CommunicationEndPoint } from '../../src/messages/communication/CommunicationEndPoint';
import type { EmailMessageBody } from '../../src/messages/email/EmailMessage';
import type { CommunicationMessageId, TaskId } from '../../src/messages/shared/Ids';
import type { Cast } from './cast';
import type { Chance } from './chance';
import type { Company, Email } from './company';
import { ccId } from './configuration';
import { type SampleEmail, type Thread, threads } from './emailTexts';
import { mailAccounts } from './gateways';
import { makeTask } from './makeTask';
import { ago, hour, timeOfDay } from './times';

const bodyOf = (text: string): EmailMessageBody => {
  if (text === '') return { __tpe: 'EmptyBody' };
  if (text === '(private)') return { __tpe: 'PrivateBody' };
  if (text.startsWith('<')) return { __tpe: 'HtmlBody', body: text };
  return { __tpe: text.startsWith('#') ? 'MarkDownBody' : 'PlainTextBody', body: text };
};

const addThread = (company: Company, cast: Cast, chance: Chance, thread: Thread) => {
  const { subject, from, account, cc, emails, assigneeName, due, closed } = thread;
  const { gwId, address, skill, workspaceId } = mailAccounts.find((one) => one.address === account)!;
  const source = { __tpe: 'EmailGatewaySource', gwId, account: address } as const;
  const endPointOf = (name: string): CommunicationEndPoint => {
    const { id: contactId, emails: addresses } = cast.contact(name);
    const email = addresses[0]!.email as Name<'Email'>;
    return { __tpe: 'ContactEndPoint', contactId, abId: ccId, source: { __tpe: 'EmailSource', email } };
  };
  const customer = endPointOf(from);
  const copies = cc ? [['Cc', [endPointOf(cc)]] as const] : [];
  const handler = assigneeName && cast.user(assigneeName);
  const taskId: TaskId = chance.id(ago(emails[0]![1] * hour));

  const emailOf = (
    [by, hours, text, files = [], failed]: SampleEmail,
    index: number,
  ): readonly [CommunicationMessageId, Email] => {
    const sent = ago(hours * hour);
    const mailId: CommunicationMessageId = chance.id(sent);
    const author: CommunicationEndPoint = by ? { __tpe: 'UserEndPoint', userId: cast.user(by), source } : customer;
    const state: ClientSendState = failed
      ? { __tpe: 'SendFailed', err: { __tpe: 'RemoteServerUnavailable' }, at: sent + 60_000 }
      : { __tpe: 'SendOk', at: sent + 2000 };
    const readBy = new Set([
      ...(by ? [cast.user(by)] : []),
      ...(handler && index < emails.length - 1 ? [handler] : []),
    ]);
    const message = {
      mailId,
      taskId,
      subject: index === 0 ? subject : `Re: ${subject}`,
      from: author,
      destination: new Map([
        ['To' as const, [by ? customer : { __tpe: 'GatewayEndPoint' as const, source }]],
        ...copies,
      ]),
      emailMessageBody: bodyOf(text),
      attachments: files.map((file) => {
        const [name, contentId] = typeof file === 'string' ? [file, file] : file;
        return cast.storeSampleFile(name, 'EmailAttachment', text.includes(`cid:${contentId}`) ? contentId : undefined);
      }),
      ...(by && { sendState: state }),
      hashTags: [],
    };
    return [mailId, { message, sent, readBy }];
  };
  const entries = emails.map(emailOf);
  company.emails.set(taskId, new Map(entries));
  const [first, last] = [entries[0]![1], entries.at(-1)![1]];
  return makeTask(chance, {
    id: taskId,
    label: subject,
    owner: cast.byContact(from),
    due: timeOfDay(...due),
    tpe: {
      __tpe: 'EmailCommunicationTask',
      firstMessageId: first.message.mailId,
      lastMessageId: last.message.mailId,
      lastIsOutgoing: last.message.sendState !== undefined,
    },
    skills: [skill],
    ...(workspaceId && { workspaceId }),
    ...(handler && { assignee: handler }),
    ...(closed && { closedAt: last.sent + hour }),
  });
};

export const addSampleEmails = (company: Company, cast: Cast, chance: Chance) =>
  threads.map((thread) => addThread(company, cast, chance, thread));
