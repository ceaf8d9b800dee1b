import { getLocales } from 'react-native-localize';

/** The current language and region of the phone, such as "cs_CZ". */
export const deviceLocale = () => {
  const locale = getLocales()?.[0];
  return locale ? `${locale.languageCode}_${locale.countryCode}` : 'en_US';
};
