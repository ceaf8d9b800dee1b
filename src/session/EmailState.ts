import type { RequestFailure } from '../core/RequestFailure';
import type { DestinationType } from '../messages/email/DestinationType';
import type { EmailMessage } from '../messages/email/EmailMessage';
import type { MailSendRequest } from '../messages/email/MailSendRequest';
import type { CommunicationMessageId, ContactId, GatewayId, MailAccountName } from '../messages/shared/Ids';
import type { ComposerId } from '../services/navigation/Route';

/** Who can receive an e-mail: a contact at one of its addresses. */
export type Recipient = readonly [ContactId, string];

/** What is chosen for an e-mail outside of its composer. */
export interface ComposerChoice {
  readonly sender?: readonly [GatewayId, MailAccountName];
  /** Never holds a kind without recipients. */
  readonly recipients: ReadonlyMap<DestinationType, readonly Recipient[]>;
}

/** How the sending of an e-mail goes. */
export type Delivery =
  | { readonly __tpe: 'Sending' }
  /** The answer was lost. It must not be sent again before it is known whether it has arrived. */
  | { readonly __tpe: 'Looking' }
  /** The answer was lost, and the e-mail was not found, but may still have been sent. */
  | {
      readonly __tpe: 'Doubtful';
      readonly request: MailSendRequest;
      /** What the user had written in the task before. */
      readonly before: ReadonlySet<CommunicationMessageId>;
    }
  | { readonly __tpe: 'Sent' };

/** An e-mail that is being written. */
export interface Composer extends ComposerChoice {
  readonly subject: string;
  readonly text: string;
  /** What it began with. */
  readonly begun: Pick<Composer, 'subject' | 'recipients'>;
  readonly delivery?: Delivery;
}

/** An e-mail whose display is open. */
export interface OpenEmail {
  /** Absent until it has been read. */
  readonly message?: EmailMessage;
  /** Why it could not be read. */
  readonly failure?: RequestFailure;
}

export interface EmailState {
  /** The e-mails whose displays are on the stack. */
  readonly displayed: ReadonlyMap<CommunicationMessageId, OpenEmail>;
  /** The topmost last. */
  readonly composers: ReadonlyMap<ComposerId, Composer>;
}
export const initialEmailState: EmailState = { displayed: new Map(), composers: new Map() };
