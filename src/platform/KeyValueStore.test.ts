import { expect, test, vi } from 'vitest';
import { Effect } from '../effect';
import { set } from './KeyValueStore.ts';

const stored = vi.hoisted((): string[] => []);
vi.mock('@react-native-async-storage/async-storage', () => ({
  createAsyncStorage: () => ({
    setItem: async (_: string, text: string) => {
      await new Promise((resolve) => setTimeout(resolve, text === 'slow' ? 20 : 0));
      if (text === 'refused') throw new Error('Disk full');
      stored.push(text);
    },
  }),
}));

test('stores the texts of a key in order, even if one takes longer or fails, and those of other keys at once', async () => {
  const texts = ['slow', 'refused', 'latest'];
  const writes = texts.map((text) => Effect.runPromise(set('drafts', text)));
  await Promise.allSettled([...writes, Effect.runPromise(set('user', 'ann'))]);
  expect(stored).toEqual(['ann', 'slow', 'latest']);
});
