import type { Type } from '../../core/Codec';
import { nameCodecOf } from '../../core/Id';

/** A language with its country, such as "cs_CZ". Decoding accepts any string. */
export const Language = nameCodecOf('Language');
export type Language = Type<typeof Language>;

export const czech = 'cs_CZ' as Language;
export const english = 'en_US' as Language;
export const defaultLanguage = english;
