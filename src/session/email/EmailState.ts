import type { RequestFailure } from '../../core/RequestFailure';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import type { CommunicationMessageId } from '../../messages/shared/Ids';
import type { ComposerId } from '../../services/navigation/Route';
import type { Composer } from './Composer';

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
