import { optional, record, type Type, taggedUnion, text } from '../../core/Codec';
import { UserId } from '../shared/Ids';

export const ContactEmailType = taggedUnion('ContactEmailType', { Work: {}, Personal: {}, Custom: { tag: text } });
export type ContactEmailType = Type<typeof ContactEmailType>;

export const ContactEmail = record('ContactEmail', {
  tpe: ContactEmailType,
  email: text,
  /** The user of the service who has this address. Makes the contact callable without a phone number. */
  quelvan: optional(UserId),
});
export type ContactEmail = Type<typeof ContactEmail>;
