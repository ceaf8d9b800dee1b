import { PhoneNumberFormat, PhoneNumberUtil, ShortNumberInfo } from 'google-libphonenumber';
import type { E164 } from '../shared/Ids';
import type { RegionCode } from '../shared/RegionCode';

// The library holds the rules of every country: 586 kB of script (123 kB gzip) that take some 50 ms to load.
// A phone loads it at the first call, since Metro runs imports when they are first used; a browser at the start.

/**
 * A number as someone typed it, in the form that the service knows; a short number, such as an emergency number,
 * as its bare digits. Without a region the number needs its own calling code.
 */
export const normalize = (typed: string, region?: RegionCode): E164 | undefined => {
  const numbers = PhoneNumberUtil.getInstance();
  try {
    const number = numbers.parse(typed, region ?? '');
    if (numbers.isValidNumber(number)) return numbers.format(number, PhoneNumberFormat.E164) as E164;
    return ShortNumberInfo.getInstance().isValidShortNumber(number)
      ? (numbers.getNationalSignificantNumber(number) as E164)
      : undefined;
  } catch {
    return undefined; // no number at all
  }
};
