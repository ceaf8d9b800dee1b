import type { Type } from '../../core/Codec';
import { nameOf } from '../../core/Id';

/** The country that a phone number without a calling code belongs to. Any text is accepted. */
export const RegionCode = nameOf('RegionCode');
export type RegionCode = Type<typeof RegionCode>;

export const defaultRegionCode = 'CZ' as RegionCode;
