/** A browser counts as iOS. In development `?platform=android` in the address shows the other side. */
export const isAndroid = __DEV__ && /[?&]platform=android\b/.test(globalThis.location?.search ?? '');
export const isBrowser = true;
/** 0 where there is no Android. */
export const androidApiLevel = isAndroid ? 35 : 0;
