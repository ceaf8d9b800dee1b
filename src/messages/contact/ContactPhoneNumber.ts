import { record, type Type, taggedUnion, text } from '../../core/Codec';

export const ContactPhoneType = taggedUnion('ContactPhoneType', {
  Custom: { tag: text },
  Fixed: {},
  Fax: {},
  Mobile: {},
  Alternative: {},
  Personal: {},
});
export type ContactPhoneType = Type<typeof ContactPhoneType>;

export const ContactPhoneNumber = record('ContactPhoneNumber', { tpe: ContactPhoneType, phone: text });
export type ContactPhoneNumber = Type<typeof ContactPhoneNumber>;
