import { type Codec, makeCodec } from '../../core/Codec';
import { JsonFailure } from '../../core/JsonFailure';
import { Redacted } from '../../effect';

/** A secret: held so that no log line or error text shows it, and never sent back. */
export const redacted = <A>(codec: Codec<A>) =>
  makeCodec<Redacted.Redacted<A>>(
    'Secret',
    (json) => {
      const value = codec.read(json);
      return value instanceof JsonFailure ? new JsonFailure('Unreadable') : Redacted.make(value);
    },
    () => new JsonFailure('A secret is not written'),
  );
