import { int32, optional, type Type, taggedUnion, text } from '../../core/Codec';

export const NumericFormat = taggedUnion('NumericFormat', {
  AsIs: {},
  /** `dec` is the number of decimal places. */
  Decimal: { dec: int32, suffix: optional(text) },
  SimpleTimeInterval: {},
});
export type NumericFormat = Type<typeof NumericFormat>;
