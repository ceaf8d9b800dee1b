import type { CommunicationEndPoint } from '../communication/CommunicationEndPoint';
import type { EmailMessage } from './EmailMessage';

/** Where the sender wants answers to go, if not to the address written from. */
export const replyToOf = (email: EmailMessage): CommunicationEndPoint | undefined =>
  email.destination.get('ReplyTo')?.[0];
