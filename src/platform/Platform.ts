import { Platform } from 'react-native';

export const isAndroid = Platform.OS === 'android';
export const isBrowser = false;
/** The version of the Android API, or 0 on other systems. */
export const androidApiLevel = isAndroid ? Number(Platform.Version) : 0;
