import {
  array,
  boolean,
  instant,
  map,
  optional,
  record,
  set,
  type Type,
  taggedUnion,
  text,
  tuple,
  withDefault,
} from '../../core/Codec';
import { DestinationType } from '../../messages/email/DestinationType';
import { MailSendRequest } from '../../messages/email/MailSendRequest';
import { CommunicationMessageId, ContactId, GatewayId, MailAccountName } from '../../messages/shared/Ids';

/** A recipient of an e-mail: a contact, and one of that contact's addresses. */
const Recipient = tuple(ContactId, text);
export type Recipient = Type<typeof Recipient>;
/** Recipients by kind. A kind without recipients has no entry. */
const Recipients = map(DestinationType, array(Recipient));

/** An e-mail whose response was lost, or is still awaited. The service may have sent it. */
const Unanswered = record('Unanswered', {
  request: MailSendRequest,
  /** The user's e-mails that the task already had. A new one with the same text must be this e-mail. */
  before: set(CommunicationMessageId),
  mayArriveUntil: withDefault(instant, 0),
});

/** The progress of sending an e-mail. */
const Delivery = taggedUnion('Delivery', {
  Sending: { unanswered: optional(Unanswered) },
  /** The response was lost. The app is checking whether the e-mail was sent, and must not resend it meanwhile. */
  Looking: { unanswered: Unanswered },
  /**
   * The response was lost, and the e-mail may or may not have been sent. With `notFound`, it was missing from its task.
   */
  Doubtful: { unanswered: Unanswered, notFound: optional(boolean) },
  Sent: {},
});
export type Delivery = Type<typeof Delivery>;

/** An e-mail that the user is writing. */
export const Composer = record('Composer', {
  sender: optional(tuple(GatewayId, MailAccountName)),
  recipients: Recipients,
  subject: text,
  text,
  /** The initial content, to detect changes. */
  begun: record('Begun', { subject: text, recipients: Recipients }),
  delivery: optional(Delivery),
});
export type Composer = Type<typeof Composer>;
/** The fields of a composer that are chosen on other screens. */
export type ComposerChoice = Pick<Composer, 'sender' | 'recipients'>;
export type SenderAccount = NonNullable<Composer['sender']>;
/** The recipients and preferred senders with which a composer opens. */
export interface ComposerDefaults extends Pick<Composer, 'recipients'> {
  /** Preferred sender accounts. The first one that the user may use is chosen. */
  readonly accounts?: readonly SenderAccount[];
}
