import { expect, test } from 'vitest';
import { read } from '../../../test/read';
import { testWire } from '../../../test/wire';
import { MessageSendError, ServerError } from '../shared/MessageSendError';
import { EmailMessage } from './EmailMessage';
import * as EmailMessageSyntax from './EmailMessageSyntax';
import { EmailPreview } from './EmailPreview';
import { MailSendRequest } from './MailSendRequest';

const [a, b, c] = [1, 2, 3].map((n) => `0000000${n}-0000-1000-8000-000000000000`);
const endPoint = (account: string) =>
  `{"source":{"gwId":"${c}","account":"${account}","__tpe":"EmailGatewaySource"},"__tpe":"GatewayEndPoint"}`;
const email = (destination: string) =>
  `{"mailId":"${a}","taskId":"${b}","subject":"Tea","from":${endPoint('from')},"destination":${destination},"emailMessageBody":{"body":"<b>Tea</b>","__tpe":"HtmlBody"}`;

testWire([
  {
    title: 'reads an incoming e-mail without attachments or hashtags',
    codec: EmailMessage,
    json: `${email('{}')}}`,
    written: `${email('{}')},"attachments":[],"hashTags":[]}`,
  },
  {
    title: 'reads an outgoing e-mail with all fields',
    codec: EmailMessage,
    json: `${email(`{"To":[${endPoint('to')}]}`)},"attachments":[{"fileName":"tea.png","mimeType":"image/png","size":7,"fileId":"${c}","contentId":"tea"}],"sendState":{"sentAt":1,"seenAt":2,"__tpe":"Seen"},"hashTags":[{"hashTagId":"${c}","__tpe":"SimpleHashTag"}]}`,
  },
  {
    title: 'rejects an unknown type of recipient',
    codec: EmailMessage,
    json: `${email('{"to":[]}')}}`,
    refused:
      'Failed to read EmailMessage.destination: MapUnknown DestinationType: to, expected one of To,Cc,Bcc,ReplyTo',
  },
  {
    title: 'reads the preview of an e-mail',
    codec: EmailPreview,
    json: `{"mailId":"${a}","sent":"1700000000000","subject":"Tea","preview":"Dear","from":${endPoint('from')},"hasAttachment":0,"hashTags":[]}`,
  },
  {
    title: 'writes a new e-mail',
    codec: MailSendRequest,
    json: `{"from":"help@example.com","gw":"${a}","plaintextBody":"","subject":"","to":["ann@example.com"],"cc":[],"bcc":[],"attachments":[],"locale":"en_US","addSignature":true,"mailAttachments":[]}`,
  },
  {
    title: 'writes a reply',
    codec: MailSendRequest,
    json: `{"from":"help@example.com","gw":"${a}","plaintextBody":"","subject":"","to":[],"cc":[],"bcc":[],"attachments":[],"previousMail":{"messageId":"${b}","blockQuote":true,"attachments":false,"forward":false},"locale":"cs_CZ","addSignature":true,"mailAttachments":[]}`,
  },
  {
    title: 'reads the rejection of an address',
    codec: MessageSendError,
    json: '{"mail":"ann@","__tpe":"InvalidEmail"}',
  },
  { title: 'reads the failure of a mail account', codec: ServerError, json: '{"__tpe":"RemoteServerUnavailable"}' },
  {
    title: 'rejects errors that do not concern the mail account',
    codec: ServerError,
    json: '{"__tpe":"NoDestination"}',
    refused:
      'Invalid sealed trait type. Expected CouldNotFindAccount,RemoteServerUnavailable, ' +
      'got {"__tpe":"NoDestination"}, alts:CouldNotFindAccount,RemoteServerUnavailable',
  },
]);

test.each([
  ['an e-mail without reply addresses', '{}', undefined],
  ['an e-mail with an empty list of reply addresses', '{"ReplyTo":[]}', undefined],
  [
    'an e-mail with two reply addresses',
    `{"To":[${endPoint('to')}],"ReplyTo":[${endPoint('first')},${endPoint('second')}]}`,
    'first',
  ],
])('returns the first reply address of %s', (_, destination, account) => {
  const message = read(EmailMessage, JSON.parse(`${email(destination)}}`));
  expect(EmailMessageSyntax.replyToOf(message)?.source).toEqual(
    account && { __tpe: 'EmailGatewaySource', gwId: c, account },
  );
});
