import type { Json } from '../../src/core/Codec';
import type { FacebookPageId, GatewayId, MailAccountName, SkillId } from '../../src/messages/shared/Ids';
import { makeChance } from './chance';
import type { MailAccount } from './company';
import { founded, type Skill, workspaces } from './configuration';
import { ago, day, hour, minute } from './times';

const chance = makeChance(5);
const makeGatewayId = (): GatewayId => chance.id(founded);
const [careMail, salesMail, newsletter, messenger] = [
  makeGatewayId(),
  makeGatewayId(),
  makeGatewayId(),
  makeGatewayId(),
];

/** The messenger page that customers write to. */
export const messengerPage = { gwId: messenger, id: '106118594120711' as FacebookPageId };

const account = (gwId: GatewayId, address: string, skill: Skill, team: string): MailAccount => ({
  gwId,
  address: address as MailAccountName,
  skill: skill as string as SkillId,
  ...(gwId === salesMail && { workspaceId: workspaces.sales.id }),
  signature: `${team}\nJasan Networks, Lidická 40, Brno\n+420 220 001 000`,
});
export const mailAccounts: readonly MailAccount[] = [
  account(careMail, 'care@example.com', 'orders', 'Customer care'),
  account(careMail, 'complaints@example.com', 'complaints', 'Customer care'),
  account(careMail, 'billing@example.com', 'billing', 'Billing'),
  account(careMail, 'support@example.com', 'internet', 'Technical support'),
  account(salesMail, 'sales@example.com', 'offers', 'Sales'),
  account(newsletter, 'news@example.com', 'offers', 'Marketing'),
];

/** A placeholder for the passwords and keys of a real service. */
const secret = Buffer.from('not a secret').toString('base64');

const accountsOf = (gwId: GatewayId) => {
  const own = mailAccounts.filter((one) => one.gwId === gwId);
  return {
    accounts: Object.fromEntries(
      own.map(({ address, skill, workspaceId, signature }) => [
        address,
        {
          email: address,
          userName: address,
          password: secret,
          skill,
          dueAfter: 4 * hour,
          sendDueAfter: 2 * day,
          signature: { markdown: signature.replaceAll('\n', '  \n') },
          ...(workspaceId && { workspaceId }),
        },
      ]),
    ),
    accountState: Object.fromEntries(
      own.map(({ address }) => [
        address,
        { __tpe: 'Active', since: String(ago(30 * day)), lastIncomingCheck: String(ago(minute)) },
      ]),
    ),
  };
};
const server = (name: string, serverPort: number) => ({ serverAddress: `${name}.example.com`, serverPort });

/** Creates the gateways as raw JSON, because the app's codecs refuse to write secrets. */
export const makeSampleGateways = (): ReadonlyMap<GatewayId, Json> =>
  new Map<GatewayId, Json>([
    [
      careMail,
      {
        __tpe: 'MailGateway',
        gwId: careMail,
        label: 'Customer mail',
        smtp: server('smtp', 587),
        imap: server('imap', 993),
        ...accountsOf(careMail),
      },
    ],
    [
      salesMail,
      {
        __tpe: 'MailGateway',
        gwId: salesMail,
        label: 'Sales mail',
        smtp: server('smtp', 587),
        imap: server('imap', 993),
        ...accountsOf(salesMail),
      },
    ],
    [
      newsletter,
      {
        __tpe: 'MailgunGateway',
        gwId: newsletter,
        label: 'Newsletter',
        smtp: server('smtp', 587),
        ...accountsOf(newsletter),
        webhookConfig: { signingKey: secret },
      },
    ],
    [
      messenger,
      {
        __tpe: 'ChatGateway',
        gwId: messenger,
        label: 'Messenger',
        tpe: {
          __tpe: 'FacebookMessenger',
          verifyToken: secret,
          secret,
          pages: [
            {
              id: messengerPage.id,
              name: 'Jasan Networks',
              accessToken: secret,
              incomingWorkTime: 2 * hour,
              outgoingWaitTime: day,
              workspaceId: workspaces.care.id,
            },
          ],
        },
      },
    ],
  ]);
