import { expect, test, vi } from 'vitest';
import { Effect } from '../effect';
import { openFile, openUrl } from './Opening.ts';

const { refuse } = vi.hoisted(() => ({
  refuse: (what: string) => Promise.reject(new Error(`Unable to open ${what}`)),
}));
vi.mock('react-native', () => ({ Linking: { openURL: refuse }, Platform: { OS: 'ios' }, NativeModules: {} }));
vi.mock('react-native-blob-util', () => ({ default: { ios: { openDocument: refuse } } }));

test.each([
  ['an address', openUrl('mailto:eva@example.com')],
  ['a file', openFile('/cache/Contract of Eva.pdf', 'application/pdf')],
])('does not reveal the address or file name in the error when %s cannot be opened', async (_, open) => {
  const failure = await Effect.runPromise(Effect.flip(open));
  expect(String(failure)).not.toMatch(/eva/i);
});
