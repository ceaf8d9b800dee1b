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

/** A request to send an e-mail whose result is not known yet. The service may already have sent the e-mail. */
const Unanswered = record('Unanswered', {
  request: MailSendRequest,
  /**
   * The user's earlier e-mails in the task. A later one with the same text proves that this e-mail was sent. Absent if
   * the service could not list them.
   */
  before: optional(set(CommunicationMessageId)),
  /**
   * The latest time, by the device's clock, at which the request may still reach the service. 0 if the app cannot check
   * whether the e-mail was sent, for example because it does not belong to a task.
   */
  mayArriveUntil: withDefault(instant, 0),
});

/** The progress of sending an e-mail. */
const Delivery = taggedUnion('Delivery', {
  Sending: { unanswered: optional(Unanswered) },
  /**
   * The request failed, but the e-mail may have been sent, for example because only the response was lost. The app is
   * checking this, and must not resend the e-mail in the meantime.
   */
  Looking: { unanswered: Unanswered },
  /**
   * The app does not know whether the e-mail was sent. `notFound` is true if the app has looked for the e-mail in its
   * task, but has not found it.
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
  /** Preferred sender accounts. The app chooses the first one that the user is allowed to use. */
  readonly accounts?: readonly SenderAccount[];
}
