import { ACCESSIBLE, getGenericPassword, resetGenericPassword, setGenericPassword } from 'react-native-keychain';
import { type Effect, Redacted } from '../effect';
import { attempt } from './attempt';
import type { Credentials } from './Credentials';

export const get: Effect.Effect<Credentials | undefined, Error> = attempt(async () => {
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
