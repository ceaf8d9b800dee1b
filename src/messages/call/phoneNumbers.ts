import { lazyImport } from '../../core/lazyImport';
import type { E164 } from '../shared/Ids';
import type { RegionCode } from '../shared/RegionCode';

/**
 * The rules for phone numbers of all countries. Loaded on demand, because they are 586 kB of script (118 kB gzipped)
 * and take about 50 ms to load.
 */
export const phoneNumberRules = lazyImport(() => import('google-libphonenumber'));

/**
 * Converts a typed phone number to E.164 format, or a short number, such as an emergency number, to its digits. Returns
 * undefined if it is invalid or `phoneNumberRules` is not loaded. Without a region, the number must include its country code.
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

/** Whether a text is a valid phone number. Accepts any text until `phoneNumberRules` is loaded. */
export const isPhoneNumber = (typed: string, region?: RegionCode): boolean =>
  phoneNumberRules.getLoaded() === undefined || normalize(typed, region) !== undefined;
