import { type AnyCodec, array, int64, map, mapCodec, nullable, type Type, tuple } from '../../core/Codec';
import { nameCodecOf } from '../../core/Id';
import { HashMap } from '../../effect';
import { SKey } from './SKey';
import { SourceInterval } from './SourceInterval';

/** Codec for values by key. If several property names stand for the same key, the last value counts. */
const valuesByKey = mapCodec(
  map(SKey as AnyCodec, int64),
  'Map',
  (entries) => HashMap.fromIterable<SKey, number>(entries),
  (entries) => new Map(entries),
);

/** The values of each source of statistics, by period and key. */
export const SourceValues = map(nameCodecOf('SourceDefinition'), array(tuple(nullable(SourceInterval), valuesByKey)));
export type SourceValues = Type<typeof SourceValues>;
