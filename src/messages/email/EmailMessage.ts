import { array, map, optional, record, type Type, taggedUnion, text, withDefault } from '../../core/Codec';
import { ClientSendState } from '../communication/ClientSendState';
import { CommunicationEndPoint } from '../communication/CommunicationEndPoint';
import { ClientFileContent } from '../shared/ClientMessageContent';
import { HashTag } from '../shared/HashTag';
import { CommunicationMessageId, TaskId } from '../shared/Ids';
import { DestinationType } from './DestinationType';

export const EmailMessageBody = taggedUnion('EmailMessageBody', {
  HtmlBody: { body: text },
  MarkDownBody: { body: text },
  EmptyBody: {},
  PrivateBody: {},
  PlainTextBody: { body: text },
});
export type EmailMessageBody = Type<typeof EmailMessageBody>;

export const EmailMessage = record('EmailMessage', {
  mailId: CommunicationMessageId,
  taskId: TaskId,
  subject: text,
  from: CommunicationEndPoint,
  destination: map(DestinationType, array(CommunicationEndPoint)),
  emailMessageBody: EmailMessageBody,
  attachments: withDefault(array(ClientFileContent), []),
  /** Present only if the e-mail is outgoing. */
  sendState: optional(ClientSendState),
  hashTags: withDefault(array(HashTag), []),
});
export type EmailMessage = Type<typeof EmailMessage>;
