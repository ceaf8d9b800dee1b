import { type AnyCodec, array, int64, map, mapped, orAbsent, type Type, tuple } from '../../core/Codec';
import { nameOf } from '../../core/Id';
import { HashMap } from '../../effect';
import { SKey } from './SKey';
import { SourceInterval } from './SourceInterval';

/** Names that stand for equal keys are one entry, with the later value. */
const valuesByKey = mapped(
  map(SKey as AnyCodec, int64),
  'Map',
  (entries) => HashMap.fromIterable<SKey, number>(entries),
  (entries) => new Map(entries),
);

/** What each source has counted, over which time and for which keys. */
export const SourceValues = map(nameOf('SourceDefinition'), array(tuple(orAbsent(SourceInterval), valuesByKey)));
export type SourceValues = Type<typeof SourceValues>;
