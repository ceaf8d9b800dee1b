import { expect, test, vi } from 'vitest';
import { Effect, Redacted } from '../effect';
import * as CredentialStore from './CredentialStore';
import { runTransaction } from './database';

const run = Effect.runPromise;
const credentials = { userName: 'ann@example.com', password: Redacted.make('pass-word-1') };

test('encrypts stored credentials, and restores them after a restart', async () => {
  await run(CredentialStore.set(credentials));
  vi.resetModules();
  const restarted = await import('./CredentialStore');
  const found = await run(restarted.get);
  expect(found?.userName).toBe('ann@example.com');
  expect(found && Redacted.value(found.password)).toBe('pass-word-1');

  const stored = await runTransaction('credentials', 'readonly', (store) => {
    const entry = store.get<{ readonly key: CryptoKey; readonly content: ArrayBuffer }>('user');
    return () => entry.result!;
  });
  const readable = new TextDecoder('latin1').decode(stored.content) + JSON.stringify(stored);
  expect(readable).not.toMatch(/ann|pass-word/);
  await expect(crypto.subtle.exportKey('raw', stored.key)).rejects.toThrow();

  await run(CredentialStore.reset);
  expect(await run(CredentialStore.get)).toBeUndefined();
});

test('stores nothing and explains the failure if the browser cannot encrypt', async () => {
  const subtle = vi.spyOn(crypto, 'subtle', 'get').mockReturnValue(undefined as unknown as SubtleCrypto);
  const failure = await run(Effect.flip(CredentialStore.set(credentials)));
  subtle.mockRestore();
  expect(failure.message).toContain('HTTPS');
  expect(await run(CredentialStore.get)).toBeUndefined();
});
