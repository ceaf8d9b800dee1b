import { expect, test, vi } from 'vitest';
import { Effect } from '../effect';
import { download } from './download.ts';

const { info } = vi.hoisted(() => ({ info: vi.fn() }));
vi.mock('react-native-blob-util', () => ({
  default: { config: () => ({ fetch: async () => ({ info }) }), fs: { stat: async () => ({ size: 7 }) } },
}));

test.each([
  ['accepts a complete file', { 'Content-Length': '7' }, 'Success'],
  ['fails if the file was cut off, as on an iPhone whose storage is full', { 'Content-Length': '9' }, 'Failure'],
  [
    'accepts a file that was compressed for the transfer',
    { 'Content-Length': '9', 'Content-Encoding': 'gzip' },
    'Success',
  ],
  ['accepts a file whose size was not announced', undefined, 'Success'],
])('%s', async (_, headers, outcome) => {
  info.mockReturnValue({ status: 200, headers });
  const result = await Effect.runPromise(
    Effect.result(download({ url: 'https://s1/file', headers: [], path: '/new' })),
  );
  expect(result._tag).toBe(outcome);
});
