import { type Codec, makeCodec } from '../../core/Codec';
import { JsonFailure } from '../../core/JsonFailure';
import { Redacted } from '../../effect';

/** Codec for a secret, which never appears in logs or error messages. Encoding always fails. */
export const redacted = <A>(codec: Codec<A>) =>
  makeCodec<Redacted.Redacted<A>>(
    'Secret',
    (json) => {
      const value = codec.read(json);
      return value instanceof JsonFailure ? new JsonFailure('Unreadable') : Redacted.make(value);
    },
    () => new JsonFailure('Secrets cannot be encoded'),
  );
