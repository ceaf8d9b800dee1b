import { getLocales } from 'react-native-localize';

const locale = getLocales()?.[0];
/** Language and region, such as "cs_CZ". */
export const deviceLocale = locale ? `${locale.languageCode}_${locale.countryCode}` : 'en_US';
