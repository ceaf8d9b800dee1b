import { type Permission, PermissionsAndroid, type Rationale } from 'react-native';
import { Effect } from '../effect';
import { attempt } from './attempt';
import { isAndroid } from './Platform';

/** Elsewhere the system asks by itself when the microphone is first used. */
const onAndroid = (ask: () => Promise<boolean>): Effect.Effect<boolean, Error> =>
  isAndroid ? attempt(ask) : Effect.succeed(true);

export const check = (permission: Permission) => onAndroid(() => PermissionsAndroid.check(permission));

/** The rationale is shown to a user who refused before. */
export const request = (permission: Permission, rationale: Pick<Rationale, 'title' | 'message'>) =>
  onAndroid(
    async () => (await PermissionsAndroid.request(permission, { ...rationale, buttonPositive: 'OK' })) === 'granted',
  );
