import { expect, test, vi } from 'vitest';
import { openServer } from '../../standin/client';
import { Effect, Fiber } from '../effect';
import { exchange } from './HttpExchange';

const request = { url: '/index.html', method: 'GET', headers: [['Accept', 'text/html']], timeout: 5000 } as const;
const failureOf = (changed: object) => Effect.runPromise(Effect.flip(exchange({ ...request, ...changed })));

test('returns the status and text of a response', async () => {
  const answer = await Effect.runPromise(exchange(request));
  expect(answer).toEqual({ status: 200, text: expect.stringContaining('<html') });
});

test('reports why there is no response', async () => {
  const server = await openServer();
  await server.simulateFault({ path: '/late', fault: 'never' });
  expect(await failureOf({ url: `${server.url}/late`, timeout: 300 })).toMatchObject({ reason: 'timeout' });
  await server.kill();
  expect(await failureOf({ url: `${server.url}/late` })).toMatchObject({
    reason: 'network',
    message: 'No connection to the server',
  });
  // The request may have been sent if the device has found a network since.
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValueOnce(false);
  expect(await failureOf({ url: `${server.url}/late` })).toMatchObject({ reason: 'network' });
  online.mockReturnValue(false);
  expect(await failureOf({ url: `${server.url}/late` })).toMatchObject({ reason: 'offline' });
  online.mockRestore();
  vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementationOnce(function (this: XMLHttpRequest) {
    this.dispatchEvent(new ProgressEvent('timeout')); // phones have time limits of their own
  });
  expect(await failureOf({})).toMatchObject({ reason: 'network' });
  const refused = await failureOf({ headers: [['Authorization', 'srp6a token=\nsecret']] });
  expect(refused).toMatchObject({ reason: 'network', message: expect.not.stringContaining('secret') });
});

test('aborts an interrupted request', async () => {
  const aborted = vi.spyOn(XMLHttpRequest.prototype, 'abort');
  const fiber = Effect.runFork(exchange({ ...request, url: '/switches/requests' }));
  await Effect.runPromise(Fiber.interrupt(fiber));
  expect(aborted).toHaveBeenCalledOnce();
  aborted.mockRestore();
});
