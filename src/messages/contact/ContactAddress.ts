import { double, optional, record, type Type, text } from '../../core/Codec';

export const GeoLocation = record('GeoLocation', { lat: double, lng: double });
export type GeoLocation = Type<typeof GeoLocation>;

export const ContactAddress = record('ContactAddress', {
  street: text,
  city: optional(text),
  zip: optional(text),
  region: optional(text),
  country: optional(text),
  location: optional(GeoLocation),
});
export type ContactAddress = Type<typeof ContactAddress>;
