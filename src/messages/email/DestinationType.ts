import { enumeration, type Type } from '../../core/Codec';

/** The type of an e-mail recipient. */
export const DestinationType = enumeration('DestinationType', 'To', 'Cc', 'Bcc', 'ReplyTo');
export type DestinationType = Type<typeof DestinationType>;
