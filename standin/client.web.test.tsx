import { expect, test } from 'vitest';
import { openServer, serverAt } from './client';

/** A path that only this test requests, because other tests use the page's server at the same time. */
const path = '/auth/token/verify?probe';

/** Resolves with the status of the response, or 0 if there is none. */
const verify = (url: string) =>
  new Promise<number>((resolve) => {
    const request = new XMLHttpRequest();
    request.open('GET', url + path);
    request.setRequestHeader('Authorization', 'srp6a token=stranger');
    request.onloadend = () => resolve(request.status);
    request.send();
  });

test('lets a page send requests to its own server and to others, and applies each fault once', async () => {
  const other = await openServer();
  for (const server of [serverAt(), other]) {
    expect(await verify(server.url)).toBe(412);
    // Browsers resend requests if a reused connection closes without a response. The simulated fault must prevent this.
    await server.simulateFault({ path: 'probe', fault: 'lost' });
    expect([await verify(server.url), await verify(server.url)]).toEqual([0, 412]);
    expect((await server.requests()).filter((request) => request.path === path)).toHaveLength(3);
  }
  await other.kill();
  expect(await verify(other.url)).toBe(0);
});
