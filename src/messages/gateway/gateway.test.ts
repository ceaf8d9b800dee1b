import { expect, test } from 'vitest';
import { testWire } from '../../../test/wire';
import type { AnyCodec } from '../../core/Codec';
import { isDeepEqual } from '../../core/isDeepEqual';
import { renderArg } from '../../core/Logger';
import { Redacted } from '../../effect';
import { GatewayUpdate } from './GatewayUpdate';
import { MailAccount } from './MailAccount';
import { MailAccountState } from './MailAccountState';

const [a, b, c] = [1, 2, 3].map((n) => `0000000${n}-0000-1000-8000-000000000000`);
/** The value of every secret in these examples. */
const secret = 'c2VjcmV0';
const account = `"email":"info@a.example","password":"${secret}","skill":"sales","dueAfter":60000,"sendDueAfter":"5"`;
const read = <A>(codec: AnyCodec, json: string) => codec.read(JSON.parse(json)) as A;
const encodingFailure = '{"place":"Secrets cannot be encoded"}';

testWire([
  {
    title: 'reads an account with only the required fields',
    codec: MailAccount,
    json: `{${account}}`,
    value: {
      email: 'info@a.example',
      password: Redacted.make(secret),
      skill: 'sales',
      dueAfter: 60_000,
      sendDueAfter: 5,
      autoReplies: new Map(),
      autoOffer: true,
      autoAssign: true,
      aliases: [],
      advancedRouting: [],
    },
    written: encodingFailure,
  },
  {
    title: 'reads an account with aliases, replies and routes',
    codec: MailAccount,
    json: `{${account},"aliases":[{${account},"autoOffer":false,"markOpenConversations":[]}],
      "autoReplies":{"${a}":{"templateId":"${a}","markdown":"Thanks","label":"Reply"}},
      "advancedRouting":[{"__tpe":"ConditionBasedRouting","scope":{"__tpe":"Subject","more":1},"note":"",
        "condition":{"__tpe":"RegexCondition","regex":"^Re"},"action":{"__tpe":"SetSkill","skillId":"support"}}]}`,
    value: expect.objectContaining({
      aliases: [expect.objectContaining({ autoOffer: false, markOpenConversations: new Set() })],
      autoReplies: new Map([
        [a, { templateId: a, markdown: 'Thanks', attachment: [], label: 'Reply', users: new Set() }],
      ]),
      advancedRouting: [
        {
          __tpe: 'ConditionBasedRouting',
          scope: { __tpe: 'Subject' },
          condition: { __tpe: 'RegexCondition', regex: '^Re' },
          action: { __tpe: 'SetSkill', skillId: 'support' },
          note: '',
        },
      ],
    }),
    written: encodingFailure,
  },
  {
    title: 'rejects an alias that is not a complete account',
    codec: MailAccount,
    json: `{${account},"aliases":[{"email":"a@a.example"}]}`,
    refused: 'Failed to read MailAccount.aliases: MailAccountFailed to read MailAccount.password: Secret',
  },
  {
    title: 'reads the state of an account that cannot send',
    codec: MailAccountState,
    json: '{"since":5,"lastCheck":"1700000000000","failedSide":{"R":{"reason":{"__tpe":"RemoteServerUnavailable"},"since":4}},"__tpe":"PartiallyActive"}',
  },
  {
    title: 'rejects a port that is not a number',
    codec: GatewayUpdate,
    json: `{"__tpe":"MailGateway","gwId":"${a}","label":"","smtp":{"serverAddress":"a","serverPort":"25"}}`,
    refused:
      'Failed to read MailGateway.smtp: SMTPConfigFailed to read SMTPConfig.serverPort: IntExpected type number, got string',
  },
  {
    title: 'reads missing lists of a payment gateway as empty',
    codec: GatewayUpdate,
    json: `{"__tpe":"ApplePayGateway","gwId":"${a}","cfg":{"label":"","merchantId":"m","merchantDomain":"","merchantDisplayName":"",
      "capabilities":{"supportedNetworks":["vPay"]},"paymentUrl":"","countryCode":"CZ","currencyCode":"CZK"}}`,
    written: `{"gwId":"${a}","cfg":{"label":"","merchantId":"m","merchantDomain":"","merchantDisplayName":"","capabilities":{"merchantCapabilities":[],"supportedNetworks":["vPay"]},"paymentUrl":"","countryCode":"CZ","currencyCode":"CZK","supportedCountries":[],"requiredBillingContactFields":[]},"__tpe":"ApplePayGateway"}`,
  },
  {
    title: 'reads the connection to the CRM',
    codec: GatewayUpdate,
    json: `{"__tpe":"SalesForceGateway","gwId":"${a}","label":"CRM","instanceUri":"https://crm.example","teams":null,
      "syncAddressBook":{"hashTagId":"${b}","accountMaster":"Both","contactMaster":"Quelvan",
        "leadFieldMapping":{"sfFieldId":"Name","dataMaster":"SalesForce"}},
      "pushCalls":{"rules":[{"skills":["a","a"],"owner":{"teams":["${c}"],"users":[]},"assignee":{"teams":[],"users":[]}}]},
      "fullSync":{"progress":{"__tpe":"Failed","at":1,"rsn":"offline","done":"7"}},
      "createContactsManually":true,"createCasesManually":false}`,
    written: `{"gwId":"${a}","label":"CRM","syncAddressBook":{"hashTagId":"${b}","contactFieldMapping":[],"accountFieldMapping":[],"leadFieldMapping":[{"sfFieldId":"Name","dataMaster":"SalesForce"}],"accountMaster":"Both","contactMaster":"Quelvan"},"pushCalls":{"rules":[{"skills":["a"],"owner":{"teams":["${c}"],"users":[]},"assignee":{"teams":[],"users":[]}}]},"fullSync":{"progress":{"at":1,"rsn":"offline","done":7,"__tpe":"Failed"}},"instanceUri":"https://crm.example","teams":[],"createContactsManually":true,"createCasesManually":false,"__tpe":"SalesForceGateway"}`,
  },
]);

const page = `{"id":"1","name":"Shop","accessToken":"${secret}","incomingWorkTime":1,"outgoingWaitTime":1}`;
const times = '"incomingWorkTime":1,"outgoingWaitTime":1';
const chat = (tpe: string) => `{"__tpe":"ChatGateway","gwId":"${a}","label":"Chat","tpe":{${tpe}}}`;
const mail = `"gwId":"${a}","label":"Mail","smtp":{"serverAddress":"a","serverPort":25},"accountState":{},
  "accounts":{"info@a.example":{${account},"outgoingCredentials":["info","${secret}"]}}`;

test.each([
  ['MailGateway', `{"__tpe":"MailGateway",${mail},"imap":{"serverAddress":"a","serverPort":143}}`],
  ['MailgunGateway', `{"__tpe":"MailgunGateway",${mail},"webhookConfig":{"signingKey":"${secret}"}}`],
  [
    'FacebookMessenger',
    chat(`"__tpe":"FacebookMessenger","verifyToken":"${secret}","secret":"${secret}","pages":${page}`),
  ],
  ['AppleBusinessChat', chat(`"__tpe":"AppleBusinessChat","businessId":"1","oAuth2clientSecret":"${secret}",${times}`)],
  ['AzureBotServices', chat(`"__tpe":"AzureBotServices","botAppId":"1","botAppPassword":"${secret}",${times}`)],
])('logs %s without its secrets, but still notices a changed secret', (_, json) => {
  const gateway = read<GatewayUpdate>(GatewayUpdate, json);
  expect(renderArg(gateway)).toContain('<redacted>');
  expect(renderArg(gateway)).not.toContain(secret);
  expect(isDeepEqual(gateway, read(GatewayUpdate, json))).toBe(true);
  expect(isDeepEqual(gateway, read(GatewayUpdate, json.replaceAll(secret, 'b3RoZXIh')))).toBe(false);
});

test('distinguishes a null client secret from a missing one', () => {
  const none = chat(`"__tpe":"AppleBusinessChat","businessId":"1",${times}`);
  const empty = chat(`"__tpe":"AppleBusinessChat","businessId":"1","oAuth2clientSecret":null,${times}`);
  expect(read(GatewayUpdate, none)).toMatchObject({ __tpe: 'ChatGateway' });
  expect(read(GatewayUpdate, empty)).toMatchObject({ __tpe: 'ChatGateway' });
  expect(isDeepEqual(read(GatewayUpdate, none), read(GatewayUpdate, empty))).toBe(false);
});
