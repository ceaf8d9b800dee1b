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

test('stores texts in order, even if one takes longer or fails', async () => {
  const texts = ['slow', 'refused', 'latest'];
  await Promise.allSettled(texts.map((text) => Effect.runPromise(set('drafts', text))));
  expect(stored).toEqual(['slow', 'latest']);
});
