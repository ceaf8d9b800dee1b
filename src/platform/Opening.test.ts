import { expect, test, vi } from 'vitest';
import { Effect } from '../effect';
import { openFile, openUrl } from './Opening.ts';

const { open } = vi.hoisted(() => ({
  open: async (what: string) => {
    if (/eva/i.test(what)) throw new Error(`Unable to open ${what}`);
  },
}));
vi.mock('react-native', () => ({ Linking: { openURL: open }, Platform: { OS: 'ios' }, NativeModules: {} }));
vi.mock('react-native-blob-util', () => ({ default: { ios: { openDocument: open } } }));

test.each([
  ['an address', openUrl('mailto:eva@example.com')],
  ['a file', openFile('/cache/Contract of Eva.pdf', 'application/pdf')],
])('does not reveal the address or file name in the error when %s cannot be opened', async (_, opening) => {
  const failure = await Effect.runPromise(Effect.flip(opening));
  expect(String(failure)).not.toMatch(/eva/i);
});

test('stays busy until the file is shown, because a double tap would open it twice', async () => {
  const begin = performance.now();
  await Effect.runPromise(openFile('/cache/plan.png', 'image/png'));
  expect(performance.now() - begin).toBeGreaterThan(400);
});
