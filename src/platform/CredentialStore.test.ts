import { expect, test, vi } from 'vitest';
import { Effect } from '../effect';
import * as CredentialStore from './CredentialStore.ts';

const phone = vi.hoisted(() => ({ hasCredentials: true, storageKeys: [] as string[] }));
vi.mock('react-native-keychain', () => ({
  ACCESSIBLE: {},
  getGenericPassword: async () => phone.hasCredentials && { username: 'ann@example.com', password: 'welcome' },
  resetGenericPassword: async () => {
    phone.hasCredentials = false;
  },
}));
vi.mock('./KeyValueStore', () => ({ keys: Effect.sync(() => phone.storageKeys) }));

test('forgets the credentials that iOS has kept since an earlier installation of the app', async () => {
  const readUserName = async () => (await Effect.runPromise(CredentialStore.get))?.userName;
  phone.storageKeys = ['offline-state'];
  expect(await readUserName()).toBe('ann@example.com');
  phone.storageKeys = [];
  expect(await readUserName()).toBeUndefined();
  phone.storageKeys = ['offline-state'];
  expect(await readUserName()).toBeUndefined();
});
