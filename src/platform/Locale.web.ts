/** The current language and region of the browser, such as "cs_CZ". */
export const deviceLocale = () => {
  // Some browsers give only the language. `maximize` adds its main region.
  const { language, region } = new Intl.Locale(globalThis.navigator?.language ?? 'en').maximize();
  return `${language}_${region}`;
};
