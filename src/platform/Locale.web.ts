/** The language and region that are set now, such as "cs_CZ". */
export const deviceLocale = () => {
  // Browsers mostly name the language alone; this adds its main region.
  const { language, region } = new Intl.Locale(globalThis.navigator?.language ?? 'en').maximize();
  return `${language}_${region}`;
};
