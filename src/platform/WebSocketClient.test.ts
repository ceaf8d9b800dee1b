import { expect, test, vi } from 'vitest';
import { Effect } from '../effect';
import { openWebSocket } from './WebSocketClient';

const sockets: FakeSocket[] = [];
class FakeSocket {
  onopen = () => {};
  readonly close = vi.fn();
  constructor(url: string) {
    if (url.includes(' ')) throw new Error(`Invalid: ${url}`);
    sockets.push(this);
  }
}
vi.stubGlobal('WebSocket', FakeSocket);

const on = { message: vi.fn(), open: vi.fn(), error: vi.fn(), close: vi.fn() };

test('closes a socket on Android even if `close` was called before it was open', async () => {
  const { close } = await Effect.runPromise(openWebSocket('wss://example.com', 'quelvan.main', on));
  Effect.runSync(close);
  sockets[0]?.onopen();
  expect(sockets[0]?.close).toHaveBeenCalledTimes(2);
  expect(on.open).not.toHaveBeenCalled();
});

test('does not quote the token of an invalid address', async () => {
  const failure = await Effect.runPromise(Effect.flip(openWebSocket('wss:// ?a=secret', 'quelvan.main', on)));
  expect(failure.message).not.toContain('secret');
});
