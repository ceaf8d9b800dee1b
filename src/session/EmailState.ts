import type { RequestFailure } from '../core/RequestFailure';
import type { DestinationType } from '../messages/email/DestinationType';
import type { EmailMessage } from '../messages/email/EmailMessage';
import type { CommunicationMessageId, ContactId, GatewayId, MailAccountName } from '../messages/shared/Ids';

/** Who can receive an e-mail: a contact at one of its addresses. */
export type Recipient = readonly [ContactId, string];

/** What is chosen for an e-mail outside of its composer. */
export interface ComposerChoice {
  readonly sender?: readonly [GatewayId, MailAccountName];
  /** Never holds a kind without recipients. */
  readonly recipients: ReadonlyMap<DestinationType, readonly Recipient[]>;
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
  /** One for each open composer, the topmost first. */
  readonly composers: readonly ComposerChoice[];
}
export const initialEmailState: EmailState = { displayed: new Map(), composers: [] };
