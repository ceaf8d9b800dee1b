import { enumeration, type Type } from '../../core/Codec';

/** The kinds of recipient of an e-mail. */
export const DestinationType = enumeration('DestinationType', 'To', 'Cc', 'Bcc', 'ReplyTo');
export type DestinationType = Type<typeof DestinationType>;
