import { later } from '../../core/later';
import type { E164 } from '../shared/Ids';
import type { RegionCode } from '../shared/RegionCode';

/** The rules of every country: 586 kB of script (118 kB gzip) that take some 50 ms to load. */
export const phoneRules = later(() => import('google-libphonenumber'));

/**
 * A number as someone typed it, in the form that the service knows; a short number, such as an emergency number,
 * as its bare digits. Without a region the number needs its own calling code. The rules have to be loaded before.
 */
export const normalize = (typed: string, region?: RegionCode): E164 | undefined => {
  const rules = phoneRules.loaded();
  if (!rules) return undefined;
  const numbers = rules.PhoneNumberUtil.getInstance();
  try {
    const number = numbers.parse(typed, region ?? '');
    if (numbers.isValidNumber(number)) return numbers.format(number, rules.PhoneNumberFormat.E164) as E164;
    return rules.ShortNumberInfo.getInstance().isValidShortNumber(number)
      ? (numbers.getNationalSignificantNumber(number) as E164)
      : undefined;
  } catch {
    return undefined; // no number at all
  }
};

/** Anything may be a number as long as the rules are not there. */
export const isNumber = (typed: string, region?: RegionCode): boolean =>
  phoneRules.loaded() === undefined || normalize(typed, region) !== undefined;
