import { type Json, makeCodec, type Type } from '../../core/Codec';

/** A feature that the service announces. The app uses none of these features, so it does not decode the value. */
export const CompatibilityTag = makeCodec<{ readonly __tpe: 'UnknownCompatibilityTag'; readonly value: Json }>(
  'CompatibilityTag',
  (json) => ({ __tpe: 'UnknownCompatibilityTag', value: json as Json }),
  (tag) => tag.value,
);
export type CompatibilityTag = Type<typeof CompatibilityTag>;
