import { Platform } from 'react-native';

export const isAndroid = Platform.OS === 'android';
export const isBrowser = false;
/** 0 where there is no Android. */
export const androidApiLevel = isAndroid ? Number(Platform.Version) : 0;
