import type { RequestFailure } from '../../core/RequestFailure';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import type { CommunicationMessageId } from '../../messages/shared/Ids';
import type { ComposerId } from '../../services/navigation/Route';
import type { Composer } from './Composer';

/** An e-mail that is open for reading. */
export interface OpenEmail {
  /** Absent until the e-mail is loaded. */
  readonly message?: EmailMessage;
  /** Why the e-mail could not be loaded. */
  readonly failure?: RequestFailure;
}

export interface EmailState {
  /** The e-mails that are open for reading, being replied to or being forwarded. */
  readonly displayed: ReadonlyMap<CommunicationMessageId, OpenEmail>;
  /** The open composers, and closed ones that are being sent or could not be sent. The topmost one comes last. */
  readonly composers: ReadonlyMap<ComposerId, Composer>;
}
export const initialEmailState: EmailState = { displayed: new Map(), composers: new Map() };
