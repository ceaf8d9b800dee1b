import { int32, optional, type Type, taggedUnion, text } from '../../core/Codec';

/** How to display a number. */
export const NumericFormat = taggedUnion('NumericFormat', {
  AsIs: {},
  /** `dec` is the number of decimals. */
  Decimal: { dec: int32, suffix: optional(text) },
  SimpleTimeInterval: {},
});
export type NumericFormat = Type<typeof NumericFormat>;
