import type { CommunicationEndPoint } from '../communication/CommunicationEndPoint';
import type { EmailMessage } from './EmailMessage';

/** Returns the address for replies, or undefined if replies go to the sender. */
export const replyToOf = (email: EmailMessage): CommunicationEndPoint | undefined =>
  email.destination.get('ReplyTo')?.[0];
