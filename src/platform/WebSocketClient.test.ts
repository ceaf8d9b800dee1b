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

test('a socket closed before it is open stays closed on Android too', async () => {
  const { close } = await Effect.runPromise(openWebSocket('wss://example.com', 'quelvan.main', on));
  Effect.runSync(close);
  sockets[0]?.onopen();
  expect(sockets[0]?.close).toHaveBeenCalledTimes(2);
  expect(on.open).not.toHaveBeenCalled();
});

test('the failure of an address does not quote its token', async () => {
  const failure = await Effect.runPromise(Effect.flip(openWebSocket('wss:// ?a=secret', 'quelvan.main', on)));
  expect(failure.message).not.toContain('secret');
});
