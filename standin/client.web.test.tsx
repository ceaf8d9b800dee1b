import { expect, test } from 'vitest';
import { openServer, serverAt } from './client';

/** Other tests ask the page's own server at the same time. */
const path = '/auth/token/verify?probe';

/** The status of an answer, 0 without one. */
const verify = (url: string) =>
  new Promise<number>((resolve) => {
    const request = new XMLHttpRequest();
    request.open('GET', url + path);
    request.setRequestHeader('Authorization', 'srp6a token=stranger');
    request.onloadend = () => resolve(request.status);
    request.send();
  });

test('a page can ask its own server and others, and sees each fault once', async () => {
  const other = await openServer();
  for (const server of [serverAt(), other]) {
    expect(await verify(server.url)).toBe(412);
    // On a connection that was used before, a browser would hide a lost answer by asking again.
    await server.fault({ path: 'probe', fault: 'lost' });
    expect([await verify(server.url), await verify(server.url)]).toEqual([0, 412]);
    expect((await server.requests()).filter((request) => request.path === path)).toHaveLength(3);
  }
  await other.kill();
  expect(await verify(other.url)).toBe(0);
});
