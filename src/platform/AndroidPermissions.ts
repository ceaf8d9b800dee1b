import { type Permission, PermissionsAndroid, type Rationale } from 'react-native';
import { Effect } from '../effect';
import { attempt } from './attempt';
import { isAndroid } from './Platform';

/**
 * Returns whether the app has a permission, and requests it if necessary. Android shows the rationale to users who
 * refused before. iOS asks by itself when the app first uses the microphone.
 */
export const request = (
  permission: Permission,
  rationale: Pick<Rationale, 'title' | 'message'>,
): Effect.Effect<boolean, Error> => {
  if (!isAndroid) return Effect.succeed(true);
  return attempt(async () => {
    if (await PermissionsAndroid.check(permission)) return true;
    return (await PermissionsAndroid.request(permission, { ...rationale, buttonPositive: 'OK' })) === 'granted';
  });
};
