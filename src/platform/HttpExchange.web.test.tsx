import { expect, test, vi } from 'vitest';
import { openServer } from '../../standin/client';
import { Effect, Fiber } from '../effect';
import { exchange, send } from './HttpExchange';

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

test('ends a request that makes no progress for ten minutes, but not a slow upload', async () => {
  const server = await openServer();
  const { set } = Object.getOwnPropertyDescriptor(XMLHttpRequest.prototype, 'timeout')!;
  const now = performance.now.bind(performance);
  // Time passes two hundred times faster.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() * 200);
  const timeout = vi.spyOn(XMLHttpRequest.prototype, 'timeout', 'set').mockImplementation(function (this: object, ms) {
    set!.call(this, ms / 200);
  });
  const opened = vi.spyOn(XMLHttpRequest.prototype, 'open');
  const upload = () =>
    Effect.runPromise(
      Effect.result(send({ url: `${server.url}/file`, method: 'POST', headers: [], onSent: () => {} })),
    );
  await server.simulateFault({ path: '/file', fault: 'held', times: 2 });
  const stalled = upload();
  const slow = upload();
  const { upload: progress } = opened.mock.contexts[1] as XMLHttpRequest;
  const total = 20_000_000;
  for (const [loaded, silenceMs] of [
    [1, 2000],
    [total, 4000],
  ] as const) {
    progress.dispatchEvent(new ProgressEvent('progress', { loaded, total }));
    await new Promise((resolve) => setTimeout(resolve, silenceMs));
  }
  await server.release();
  expect(await stalled).toMatchObject({ _tag: 'Failure' });
  expect(await slow).toMatchObject({ _tag: 'Success' });
  for (const spy of [clock, timeout, opened]) spy.mockRestore();
  await server.kill();
});
