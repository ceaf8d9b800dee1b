import type { Type } from '../../core/Codec';
import { nameOf } from '../../core/Id';

/** The country, such as "CZ", assumed for phone numbers without a country code. Decoding accepts any text. */
export const RegionCode = nameOf('RegionCode');
export type RegionCode = Type<typeof RegionCode>;

export const defaultRegionCode = 'CZ' as RegionCode;
