import {
  array,
  boolean,
  family,
  instant,
  map,
  optional,
  record,
  set,
  type Type,
  text,
  tuple,
  withDefault,
} from '../../core/Codec';
import { DestinationType } from '../../messages/email/DestinationType';
import { MailSendRequest } from '../../messages/email/MailSendRequest';
import { CommunicationMessageId, ContactId, GatewayId, MailAccountName } from '../../messages/shared/Ids';

/** Who can receive an e-mail: a contact at one of its addresses. */
const Recipient = tuple(ContactId, text);
export type Recipient = Type<typeof Recipient>;
/** Never holds a kind without recipients. */
const Recipients = map(DestinationType, array(Recipient));

/** An e-mail that was sent and may have arrived, although no answer tells so. */
const Unanswered = record('Unanswered', {
  request: MailSendRequest,
  /** What the user had written in the task before. */
  before: set(CommunicationMessageId),
  mayArriveUntil: withDefault(instant, 0),
});

/** How the sending of an e-mail goes. */
const Delivery = family('Delivery', {
  Sending: { unanswered: optional(Unanswered) },
  /** The answer was lost. It must not be sent again before it is known whether it has arrived. */
  Looking: { unanswered: Unanswered },
  /** The answer was lost. The e-mail may still have been sent, though it was looked for in its task and not found. */
  Doubtful: { unanswered: Unanswered, notFound: optional(boolean) },
  Sent: {},
});
export type Delivery = Type<typeof Delivery>;

/** An e-mail that is being written. */
export const Composer = record('Composer', {
  sender: optional(tuple(GatewayId, MailAccountName)),
  recipients: Recipients,
  subject: text,
  text,
  /** What it began with. */
  begun: record('Begun', { subject: text, recipients: Recipients }),
  delivery: optional(Delivery),
});
export type Composer = Type<typeof Composer>;
/** What is chosen for an e-mail outside of its composer. */
export type ComposerChoice = Pick<Composer, 'sender' | 'recipients'>;
export type Account = NonNullable<Composer['sender']>;
/** What is chosen for an e-mail before it is written. */
export interface FirstChoice extends Pick<Composer, 'recipients'> {
  /** Accounts that it would best be sent from, if the user may use one of them. */
  readonly accounts?: readonly Account[];
}
