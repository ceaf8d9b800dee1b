import { type AnyCodec, array, int64, map, mapCodec, nullable, type Type, tuple } from '../../core/Codec';
import { nameCodecOf } from '../../core/Id';
import { HashMap } from '../../effect';
import { SKey } from './SKey';
import { SourceInterval } from './SourceInterval';

/** Codec for a map from statistics keys to numbers. If property names decode to the same key, the last one wins. */
const valuesByKey = mapCodec(
  map(SKey as AnyCodec, int64),
  'Map',
  (entries) => HashMap.fromIterable<SKey, number>(entries),
  (entries) => new Map(entries),
);

/** Statistics by source (for example "calls"), period and key. */
export const SourceValues = map(nameCodecOf('SourceDefinition'), array(tuple(nullable(SourceInterval), valuesByKey)));
export type SourceValues = Type<typeof SourceValues>;
