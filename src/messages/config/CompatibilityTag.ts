import { type Json, makeCodec, type Type } from '../../core/Codec';

/** A feature that the service announces. The app knows none of them, so it keeps the JSON value as it is. */
export const CompatibilityTag = makeCodec<{ readonly __tpe: 'UnknownCompatibilityTag'; readonly value: Json }>(
  'CompatibilityTag',
  (json) => ({ __tpe: 'UnknownCompatibilityTag', value: json as Json }),
  (tag) => tag.value,
);
export type CompatibilityTag = Type<typeof CompatibilityTag>;
