// Browsers mostly name the language alone; this adds its main region.
const { language, region } = new Intl.Locale(globalThis.navigator?.language ?? 'en').maximize();
/** Language and region, such as "cs_CZ". */
export const deviceLocale = `${language}_${region}`;
