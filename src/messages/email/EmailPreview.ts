import { array, instant, int64, optional, record, type Type, text, withDefault } from '../../core/Codec';
import { ClientSendState } from '../communication/ClientSendState';
import { CommunicationEndPoint } from '../communication/CommunicationEndPoint';
import { HashTag } from '../shared/HashTag';
import { CommunicationMessageId } from '../shared/Ids';

/** An e-mail as it appears in the list of a task's e-mails. */
export const EmailPreview = record('EmailPreview', {
  mailId: CommunicationMessageId,
  sent: instant,
  subject: text,
  preview: text,
  from: CommunicationEndPoint,
  /** Present only if the e-mail is outgoing. */
  sendState: optional(ClientSendState),
  /** Present if the e-mail has attachments. The number itself has no meaning. */
  hasAttachment: optional(int64),
  hashTags: withDefault(array(HashTag), []),
});
export type EmailPreview = Type<typeof EmailPreview>;
