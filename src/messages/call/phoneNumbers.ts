import { lazyImport } from '../../core/lazyImport';
import type { E164 } from '../shared/Ids';
import type { RegionCode } from '../shared/RegionCode';

/**
 * The phone number rules of all countries. Not loaded at start, because the script is large (580 kB, or 119 kB gzipped)
 * and takes about 50 ms to load.
 */
export const phoneNumberRules = lazyImport(() => import('google-libphonenumber'));

/**
 * Converts a typed phone number to E.164 format. Short numbers, such as emergency numbers, become plain digits. Without
 * a region, the number must include its country code. Returns undefined if the number is invalid, or if
 * `phoneNumberRules` is not loaded.
 */
export const normalize = (typed: string, region?: RegionCode): E164 | undefined => {
  const rules = phoneNumberRules.getLoaded();
  if (!rules) return undefined;
  const numbers = rules.PhoneNumberUtil.getInstance();
  try {
    const number = numbers.parse(typed, region ?? '');
    if (numbers.isValidNumber(number)) return numbers.format(number, rules.PhoneNumberFormat.E164) as E164;
    return rules.ShortNumberInfo.getInstance().isValidShortNumber(number)
      ? (numbers.getNationalSignificantNumber(number) as E164)
      : undefined;
  } catch {
    return undefined; // not a phone number
  }
};

/** Whether `typed` is a valid phone number. Always true until `phoneNumberRules` is loaded. */
export const mayBePhoneNumber = (typed: string, region?: RegionCode): boolean =>
  phoneNumberRules.getLoaded() === undefined || normalize(typed, region) !== undefined;
