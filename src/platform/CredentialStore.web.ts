import { type Effect, Redacted } from '../effect';
import { attempt } from './attempt';
import type { Credentials } from './Credentials';
import { runTransaction } from './database';

/** The encrypted credentials, with a key that the browser can use but does not reveal to any script. */
interface EncryptedCredentials {
  readonly key: CryptoKey;
  readonly iv: Uint8Array<ArrayBuffer>;
  readonly content: ArrayBuffer;
}
const entryKey = 'user';

export const get: Effect.Effect<Credentials | undefined, Error> = attempt(async () => {
  const encrypted = await runTransaction('credentials', 'readonly', (store) => {
    const request = store.get<EncryptedCredentials>(entryKey);
    return () => request.result;
  });
  if (!encrypted) return undefined;
  const { key, iv, content } = encrypted;
  const [userName, password] = JSON.parse(
    new TextDecoder().decode(await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, content)),
  );
  return { userName, password: Redacted.make(password) };
});

export const set = ({ userName, password }: Credentials) =>
  attempt(async () => {
    if (!crypto.subtle) throw new Error('Browsers can store credentials only on HTTPS pages and localhost');
    const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const plain = new TextEncoder().encode(JSON.stringify([userName, Redacted.value(password)]));
    const encrypted: EncryptedCredentials = {
      key,
      iv,
      content: await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, plain),
    };
    await runTransaction('credentials', 'readwrite', (store) => {
      store.put(encrypted, entryKey);
      return () => {};
    });
  });

export const reset = attempt(() =>
  runTransaction('credentials', 'readwrite', (store) => {
    store.delete(entryKey);
    return () => {};
  }),
);
