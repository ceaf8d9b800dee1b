import { expect, test, vi } from 'vitest';
import type { Id } from '../core/Id';
import { Effect } from '../effect';
import type { AvatarId, UserId } from '../messages/shared/Ids';
import { LocalStorageRuntime } from './LocalStorageRuntime';

const user = '00000001-0000-1000-8000-000000000001' as UserId;
const avatar = '00000001-0000-1000-8000-000000000002' as AvatarId;
const stored = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, text: string) => stored.set(key, text),
});
const { runPromise } = Effect;

test('treats only the stored word "true", in any letter case, as offline', async () => {
  expect(await runPromise(LocalStorageRuntime.offlineState)).toBe(false);
  for (const [text, offline] of [['TRUE', true] as const, ['false', false] as const, ['yes', false] as const]) {
    stored.set('offline-state', text);
    expect(await runPromise(LocalStorageRuntime.offlineState)).toBe(offline);
  }
  await runPromise(LocalStorageRuntime.setOfflineState(true));
  expect(stored.get('offline-state')).toBe('true');
});

test('reads the reject-calls preference of each user separately', async () => {
  stored.set(`preference/user-settings/${user}/rejectCalls`, 'true');
  expect(await runPromise(LocalStorageRuntime.shouldRejectCalls(user))).toBe(true);
  expect(await runPromise(LocalStorageRuntime.shouldRejectCalls(avatar as Id as UserId))).toBe(false);
});

test('ignores a stored avatar that is not a valid id', async () => {
  await runPromise(LocalStorageRuntime.setUserAvatar(user, avatar));
  expect(await runPromise(LocalStorageRuntime.userAvatar(user))).toBe(avatar);
  stored.set(`user-avatar/${user}`, 'a picture');
  expect(await runPromise(LocalStorageRuntime.userAvatar(user))).toBeUndefined();
});
