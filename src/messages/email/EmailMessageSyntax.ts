import type { CommunicationEndPoint } from '../communication/CommunicationEndPoint';
import type { EmailMessage } from './EmailMessage';

/** Returns the address that replies should go to, or undefined if it is the sender's. */
export const replyToOf = (email: EmailMessage): CommunicationEndPoint | undefined =>
  email.destination.get('ReplyTo')?.[0];
