import { family, int32, optional, type Type, text } from '../../core/Codec';

/** How to display a number. */
export const NumericFormat = family('NumericFormat', {
  AsIs: {},
  /** `dec` is the number of decimals. */
  Decimal: { dec: int32, suffix: optional(text) },
  SimpleTimeInterval: {},
});
export type NumericFormat = Type<typeof NumericFormat>;
