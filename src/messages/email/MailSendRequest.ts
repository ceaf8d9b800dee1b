import { array, boolean, optional, record, type Type, text } from '../../core/Codec';
import { id } from '../../core/Id';
import { CommunicationMessageId, FileId, GatewayId, MailAccountName } from '../shared/Ids';

const PreviousMail = record('PreviousMail', {
  messageId: CommunicationMessageId,
  /** Whether to quote the previous e-mail. */
  blockQuote: boolean,
  /** Whether to include the attachments of the previous e-mail. */
  attachments: boolean,
  forward: boolean,
});
const MailAttachment = record('MailAttachment', { fileId: FileId, contentId: optional(text) });

export const MailSendRequest = record('MailSendRequest', {
  from: MailAccountName,
  gw: GatewayId,
  plaintextBody: text,
  htmlBody: optional(text),
  subject: text,
  to: array(text),
  cc: array(text),
  bcc: array(text),
  attachments: array(FileId),
  /** The e-mail being replied to or forwarded. */
  previousMail: optional(PreviousMail),
  locale: text,
  addSignature: boolean,
  mailAttachments: array(MailAttachment),
  draftId: optional(id),
});
export type MailSendRequest = Type<typeof MailSendRequest>;
