import type { AnyCodec, Type } from '../src/core/Codec';
import { JsonFailure } from '../src/core/JsonFailure';

/** What a codec reads. Throws why it cannot: cast instead, the failure would go on as if it were the value. */
export const read = <C extends AnyCodec>(codec: C, json: unknown): Type<C> => {
  const value = codec.read(json);
  if (value instanceof JsonFailure) throw new Error(value.message);
  return value as Type<C>;
};
