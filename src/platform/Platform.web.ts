/** Browsers behave like iOS. In development, `?platform=android` in the address makes them behave like Android. */
export const isAndroid = __DEV__ && /[?&]platform=android\b/.test(globalThis.location?.search ?? '');
export const isBrowser = true;
/** The version of the Android API, or 0 on other systems. */
export const androidApiLevel = isAndroid ? 35 : 0;
