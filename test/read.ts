import type { AnyCodec, Type } from '../src/core/Codec';
import { JsonFailure } from '../src/core/JsonFailure';

/** Reads JSON with a codec. Throws if that fails, so that a test does not mistake the failure for the value. */
export const read = <C extends AnyCodec>(codec: C, json: unknown): Type<C> => {
  const value = codec.read(json);
  if (value instanceof JsonFailure) throw new Error(value.message);
  return value as Type<C>;
};
