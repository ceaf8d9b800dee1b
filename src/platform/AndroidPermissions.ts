import { type Permission, PermissionsAndroid, type Rationale } from 'react-native';
import { Effect } from '../effect';
import { attempt } from './attempt';
import { isAndroid } from './Platform';

/**
 * Whether the app may do something; asks only what was not granted before. The rationale is shown to a user who refused.
 * Elsewhere the system asks by itself when the microphone is first used.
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
