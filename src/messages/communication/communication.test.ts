import { testWire } from '../../../test/wire';
import { AppleMessageType } from './AppleMessageType';
import { ClientMessengerBotUpdate } from './ClientMessengerBotUpdate';
import { ClientSendState } from './ClientSendState';
import { CommunicationEndPoint } from './CommunicationEndPoint';
import { ConversationQuery } from './ConversationQuery';
import { MessengerMessage } from './MessengerMessage';
import { SendMessageData } from './SendMessageData';

const [a, b, c] = [1, 2, 3].map((n) => `0000000${n}-0000-1000-8000-000000000000`);
const display = '{"title":"Hello"}';

testWire([
  {
    title: 'rejects a contact whose address belongs to the company',
    codec: CommunicationEndPoint,
    json: `{"__tpe":"ContactEndPoint","contactId":"${a}","abId":"${b}","source":{"__tpe":"EmailGatewaySource"}}`,
    refused:
      'Failed to read ContactEndPoint.source: RemoteSource' +
      'Invalid sealed trait type. Expected EmailSource, got {"__tpe":"EmailGatewaySource"}, alts:EmailSource',
  },
  {
    title: 'reads why a message was not sent',
    codec: ClientSendState,
    json: `{"__tpe":"SendFailed","err":{"__tpe":"NoDestination","more":1},"at":"5"}`,
    value: { __tpe: 'SendFailed', err: { __tpe: 'NoDestination' }, at: 5 },
    written: '{"err":{"__tpe":"NoDestination"},"at":5,"__tpe":"SendFailed"}',
  },
  {
    title: 'reads a message without text, and removes a duplicate attachment',
    codec: MessengerMessage,
    json: `{"__tpe":"IncomingMessengerMessage","messageId":"${a}","taskId":"${b}","sent":"1700000000000","attachments":[
      {"fileId":"${c}","data":{"mediaType":"image/png","size":2147483648}},{"fileId":"${a}"},
      {"fileId":"${c}","data":{"mediaType":"image/png","size":"2147483648"}}]}`,
    value: {
      __tpe: 'IncomingMessengerMessage',
      messageId: a,
      taskId: b,
      sent: 1_700_000_000_000,
      attachments: new Set([{ fileId: c, data: { mediaType: 'image/png', size: 2_147_483_648 } }, { fileId: a }]),
    },
    written: `{"messageId":"${a}","taskId":"${b}","sent":"1700000000000","attachments":[{"fileId":"${c}","data":{"mediaType":"image/png","size":"2147483648"}},{"fileId":"${a}"}],"__tpe":"IncomingMessengerMessage"}`,
  },
  {
    title: 'reads a message that was not delivered',
    codec: MessengerMessage,
    json: `{"messageId":"${a}","taskId":"${b}","messageText":"Hi","attachments":[],"from":{"userId":"${c}","__tpe":"UserSource"},"state":{"error":"OutOfWindow","__tpe":"FailedToSend"},"__tpe":"OutgoingMessengerMessage"}`,
  },
  {
    title: 'rejects a message without a list of attachments',
    codec: MessengerMessage,
    json: `{"__tpe":"IncomingMessengerMessage","messageId":"${a}","taskId":"${b}","sent":1}`,
    refused: 'Failed to read IncomingMessengerMessage.attachments: MessageAttachment',
  },
  {
    title: 'writes a text message',
    codec: SendMessageData,
    json: `{"context":{"chatRoom":"42","messageType":"Response","__tpe":"MessengerConversation"},"messageText":"Hi","attachments":[],"localId":"${a}"}`,
  },
  {
    title: 'writes a message whose text is part of the context',
    codec: SendMessageData,
    json: `{"context":{"chatRoom":"42","content":{"text":"Hi","__tpe":"SimpleMessage"},"__tpe":"AzureBotServicesChatConversation"},"attachments":[],"localId":"${a}"}`,
  },
  {
    title: 'writes a request for payment',
    codec: AppleMessageType,
    json: `{"endpoints":{},"items":[{"amount":5,"label":"Tea","tpe":"final"}],"totalText":"5","sendMessageDisplay":${display},"responseMessageDisplay":${display},"shipping":[{"amount":"1","detail":"By bike","identifier":"b","label":"Bike"}],"requiredShippingContactFields":["email"],"currencyCode":"CZK","paymentGW":"${a}","__tpe":"ApplePay"}`,
  },
  {
    title: 'writes a choice of times',
    codec: AppleMessageType,
    json: `{"location":{"latitude":50.1,"title":"Office"},"title":"When?","slots":[{"duration":60000,"startTime":"1700000000000","slotId":"s"}],"sendMessageDisplay":${display},"responseMessageDisplay":${display},"__tpe":"TimePicker"}`,
  },
  {
    title: 'writes a choice from a list',
    codec: AppleMessageType,
    json: `{"sections":[{"items":[{"identifier":"i","title":"Tea"}],"title":"Drinks","multipleSelection":false}],"sendMessageDisplay":${display},"responseMessageDisplay":${display},"__tpe":"ListPicker"}`,
  },
  {
    title: 'writes a query for the latest messages',
    codec: ConversationQuery,
    json: '{"newer":false,"__tpe":"PagedQuery"}',
  },
  {
    title: 'reads the assigned pages of a bot that is not in the list',
    codec: ClientMessengerBotUpdate,
    json: `{"bots":{"${a}":{"id":"${a}","defaultSkill":"sales","chatEntryPoint":{"any name":"help"},"label":"Bot"}},"assignments":{"${b}":["page"]},"__tpe":"MessengerBots"}`,
  },
  {
    title: 'rejects a bot with an application',
    codec: ClientMessengerBotUpdate,
    json: `{"__tpe":"MessengerBotUpdated","bot":{"id":"${a}","defaultSkill":"s","chatEntryPoint":{},"label":"","app":{}}}`,
    refused:
      'Failed to read MessengerBotUpdated.bot: BotConfigurationFailed to read BotConfiguration.app: BotApplication' +
      'Invalid sealed trait type. Expected , got {}, alts:',
  },
]);
