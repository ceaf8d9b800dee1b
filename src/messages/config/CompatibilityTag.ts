import { type Json, makeCodec, type Type } from '../../core/Codec';

/** A feature that the service announces. This client knows none, so each is kept as it came. */
export const CompatibilityTag = makeCodec<{ readonly __tpe: 'UnknownCompatibilityTag'; readonly value: Json }>(
  'CompatibilityTag',
  (json) => ({ __tpe: 'UnknownCompatibilityTag', value: json as Json }),
  (tag) => tag.value,
);
export type CompatibilityTag = Type<typeof CompatibilityTag>;
