import { family, int32, optional, type Type, text } from '../../core/Codec';

export const NumericFormat = family('NumericFormat', {
  AsIs: {},
  /** With so many decimals. */
  Decimal: { dec: int32, suffix: optional(text) },
  SimpleTimeInterval: {},
});
export type NumericFormat = Type<typeof NumericFormat>;
