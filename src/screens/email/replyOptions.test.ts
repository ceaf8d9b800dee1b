import { expect, test } from 'vitest';
import type { CommunicationEndPoint } from '../../messages/communication/CommunicationEndPoint';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import { replyOptionsFor } from './replyOptions';

const account = (name: string) => ({ __tpe: 'EmailGatewaySource', gwId: 'g', account: name }) as const;
const own = { __tpe: 'GatewayEndPoint', source: account('care@x.cz') } as CommunicationEndPoint;
const ann = { __tpe: 'UserEndPoint', userId: 'ann', source: account('sales@x.cz') } as CommunicationEndPoint;
const contact = (contactId: string) =>
  ({
    __tpe: 'ContactEndPoint',
    contactId,
    abId: 'b',
    source: { __tpe: 'EmailSource', email: `${contactId}@y.cz` },
  }) as CommunicationEndPoint;
const [eva, jan, petr] = [contact('eva'), contact('jan'), contact('petr')];

const mail = (changes: object) =>
  ({
    mailId: 'm',
    taskId: 't',
    subject: 'Tea',
    from: eva,
    destination: new Map([['To', [own]]]),
    ...changes,
  }) as unknown as EmailMessage;

test.each<[string, object, readonly string[], readonly string[]]>([
  ['from a customer', {}, ['care@x.cz'], ['reply To:eva', 'replyAll To:eva', 'forward']],
  [
    'with a reply-to address',
    {
      destination: new Map([
        ['ReplyTo', [jan]],
        ['Cc', [own, petr, ann]],
      ]),
    },
    ['care@x.cz', 'sales@x.cz'],
    ['reply To:jan', 'replyAll To:jan Cc:petr', 'forward'],
  ],
  [
    'whose sender is also a recipient',
    {
      destination: new Map([
        ['To', [own, eva, jan]],
        ['Bcc', [eva]],
      ]),
    },
    ['care@x.cz'],
    ['reply To:eva', 'replyAll To:eva,jan Bcc:eva', 'forward'],
  ],
  [
    'that a colleague has sent',
    { from: ann, destination: new Map([['To', [eva]]]), sendState: { __tpe: 'Sending' } },
    ['sales@x.cz'],
    ['replyAll To:eva', 'forward'],
  ],
  ["from one of the company's accounts", { from: ann }, ['care@x.cz'], ['replyAll', 'forward']],
])('chooses the recipients and accounts for a reply to an e-mail %s', (_, changes, accounts, expected) => {
  const options = replyOptionsFor(mail(changes));
  const summaries = options.map(({ kind, defaults }) =>
    [kind, ...[...defaults.recipients].map(([to, all]) => `${to}:${all.map(([id]) => id)}`)].join(' '),
  );
  expect(summaries).toEqual(expected);
  for (const { defaults } of options) expect(defaults.accounts?.map(([, name]) => name)).toEqual(accounts);
});

test('quotes the e-mail in a reply, and includes its attachments in a forward', () => {
  const [reply, , forward] = replyOptionsFor(mail({})).map(({ routeParameters }) => routeParameters);
  const common = { taskId: 't' };
  expect(reply).toEqual({
    ...common,
    subject: 'Re: Tea',
    previousMail: { mailId: 'm', attachments: false },
    forward: false,
  });
  expect(forward).toEqual({
    ...common,
    subject: 'Fwd: Tea',
    previousMail: { mailId: 'm', attachments: true },
    forward: true,
  });
});
