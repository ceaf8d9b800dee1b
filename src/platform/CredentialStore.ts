import { ACCESSIBLE, getGenericPassword, resetGenericPassword, setGenericPassword } from 'react-native-keychain';
import { Effect, Redacted } from '../effect';
import { attempt } from './attempt';
import type { Credentials } from './Credentials';
import * as KeyValueStore from './KeyValueStore';

const read = attempt(async (): Promise<Credentials | undefined> => {
  const stored = await getGenericPassword();
  return stored ? { userName: stored.username, password: Redacted.make(stored.password) } : undefined;
});

export const set = ({ userName, password }: Credentials) =>
  attempt(async () => {
    const stored = await setGenericPassword(userName, Redacted.value(password), {
      accessible: ACCESSIBLE.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY, // a call can start the app on a locked phone
    });
    if (!stored) throw new Error('The phone did not store the credentials');
  });

export const reset = attempt(async () => {
  await resetGenericPassword();
});

/**
 * Returns the stored credentials. iOS keeps them when the app is deleted, but the phone may have another user when the
 * app is installed again. So they are removed if the rest of the app's storage is empty.
 */
export const get = Effect.flatMap(KeyValueStore.keys, (keys) =>
  keys.length === 0 ? Effect.as(reset, undefined) : read,
);
