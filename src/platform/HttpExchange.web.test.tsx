import { afterEach, expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { Effect, Fiber } from '../effect';
import { exchange } from './HttpExchange';

const network = { offline: false, latency: 0, downloadThroughput: -1, uploadThroughput: -1 };
const emulate = async (change: Partial<typeof network>) => {
  await cdp().send('Network.enable');
  await cdp().send('Network.emulateNetworkConditions', { ...network, ...change });
};
afterEach(() => emulate({}));

const request = { url: '/index.html', method: 'GET', headers: [['Accept', 'text/html']], timeout: 5000 } as const;
const failureOf = (changed: object) => Effect.runPromise(Effect.flip(exchange({ ...request, ...changed })));

test('an answer comes with its status and text', async () => {
  const answer = await Effect.runPromise(exchange(request));
  expect(answer).toEqual({ status: 200, text: expect.stringContaining('<html') });
});

test('a lost connection, a late answer and a request that cannot be sent are told apart', async () => {
  expect(await failureOf({ headers: [['Authorization', 'srp6a token=\nsecret']] })).toMatchObject({
    reason: 'network',
    message: expect.not.stringContaining('secret'),
  });
  await emulate({ latency: 2000 });
  expect(await failureOf({ timeout: 100 })).toMatchObject({ reason: 'timeout' });
  await emulate({ offline: true });
  expect(await failureOf({})).toMatchObject({ reason: 'network', message: expect.stringMatching(/./) });
});

test('an interrupted request is aborted', async () => {
  await emulate({ latency: 2000 });
  const failed = vi.fn();
  cdp().on('Network.loadingFailed', failed);
  const fiber = Effect.runFork(exchange(request));
  await new Promise((resolve) => setTimeout(resolve, 100));
  await Effect.runPromise(Fiber.interrupt(fiber));
  await vi.waitFor(() => expect(failed).toHaveBeenCalledWith(expect.objectContaining({ canceled: true })));
});
