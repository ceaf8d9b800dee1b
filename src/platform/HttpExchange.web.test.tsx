import { beforeAll, expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { Effect, Fiber } from '../effect';
import { exchange } from './HttpExchange';

// The server never answers under this address.
beforeAll(() => cdp().send('Fetch.enable', { patterns: [{ urlPattern: '*/late' }] }));

const request = { url: '/index.html', method: 'GET', headers: [['Accept', 'text/html']], timeout: 5000 } as const;
const failureOf = (changed: object) => Effect.runPromise(Effect.flip(exchange({ ...request, ...changed })));

test('an answer comes with its status and text', async () => {
  const answer = await Effect.runPromise(exchange(request));
  expect(answer).toEqual({ status: 200, text: expect.stringContaining('<html') });
});

test('why there is no answer can be told', async () => {
  expect(await failureOf({ url: '/late', timeout: 100 })).toMatchObject({ reason: 'timeout' });
  expect(await failureOf({ url: 'http://127.0.0.1:9/' })).toMatchObject({
    reason: 'network',
    message: 'No connection to the server',
  });
  const refused = await failureOf({ headers: [['Authorization', 'srp6a token=\nsecret']] });
  expect(refused).toMatchObject({ reason: 'network', message: expect.not.stringContaining('secret') });
});

test('an interrupted request is aborted', async () => {
  await cdp().send('Network.enable');
  const ended = vi.fn();
  cdp().on('Network.loadingFailed', ended);
  const fiber = Effect.runFork(exchange({ ...request, url: '/late' }));
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(ended).not.toHaveBeenCalled();
  await Effect.runPromise(Fiber.interrupt(fiber));
  await vi.waitFor(() => expect(ended).toHaveBeenCalledWith(expect.objectContaining({ canceled: true })));
});
