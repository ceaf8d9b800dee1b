import type { Type } from '../../core/Codec';
import { nameCodecOf } from '../../core/Id';

/** The country, such as "CZ", assumed for phone numbers without a country code. Decoding accepts any string. */
export const RegionCode = nameCodecOf('RegionCode');
export type RegionCode = Type<typeof RegionCode>;

export const defaultRegionCode = 'CZ' as RegionCode;
