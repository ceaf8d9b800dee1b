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
/** Recipients by kind, such as `Cc`. A kind without recipients has no entry. */
const Recipients = map(DestinationType, array(Recipient));

/** A request to send an e-mail that has got no response so far. The service may already have sent the e-mail. */
const Unanswered = record('Unanswered', {
  request: MailSendRequest,
  /** The user's earlier e-mails in the task. A new one with the same text proves that this e-mail was sent. */
  before: set(CommunicationMessageId),
  /**
   * The latest time, by the device's clock, at which the request may still reach the service. 0 if the e-mail does not
   * belong to a task, because the app then cannot check whether it was sent.
   */
  mayArriveUntil: withDefault(instant, 0),
});

/** The progress of sending an e-mail. */
const Delivery = taggedUnion('Delivery', {
  Sending: { unanswered: optional(Unanswered) },
  /** The response was lost. The app is checking whether the e-mail was sent, and must not resend it meanwhile. */
  Looking: { unanswered: Unanswered },
  /**
   * The response was lost, so the e-mail may or may not have been sent. `notFound` is set if the app has looked for the
   * e-mail in its task, but has not found it.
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
