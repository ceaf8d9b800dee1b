import { afterEach, expect, test, vi } from 'vitest';
import { openServer } from '../../standin/client';
import { Effect, Redacted } from '../effect';
import { makeHttpService } from './HttpService';
import { makeWebSocketService } from './WebSocketService';

const { runPromise } = Effect;
afterEach(() => vi.restoreAllMocks());

const setUp = async () => {
  const logged = (['error', 'info'] as const).map((level) => vi.spyOn(console, level).mockImplementation(() => {}));
  const server = await openServer();
  const http = makeHttpService([server]);
  const ids = await runPromise(http.login('ann@example.com', Redacted.make('welcome')));
  await runPromise(
    http.rememberCredentials({ userName: 'ann@example.com', password: Redacted.make('welcome'), ...ids }),
  );
  const heard: unknown[] = [];
  const socket = makeWebSocketService();
  await runPromise(
    socket.setHandlers({
      onMessage: (message) => Effect.sync(() => heard.push(message.__tpe ?? message.data)),
      onClose: Effect.sync(() => heard.push('closed')),
    }),
  );
  const { text } = await runPromise(http.token({ verify: true }));
  const open = (token = text) => runPromise(socket.open(server, `/user/ws?a=${token}`));
  await open();
  await vi.waitFor(() => expect(heard).toEqual(['ConnectionId']));
  return { server, socket, heard, open, log: () => JSON.stringify(logged.map(({ mock }) => mock.calls)) };
};

test('reports a lost connection, and receives messages again after reopening', async () => {
  const { server, socket, heard, open } = await setUp();
  await open(); // does nothing, since a socket is already open
  await server.cutSockets();
  await vi.waitFor(() => expect(heard).toEqual(['ConnectionId', 'closed']));
  await open();
  await vi.waitFor(() => expect(heard).toEqual(['ConnectionId', 'closed', 'ConnectionId']));
  await runPromise(socket.close);
  await vi.waitFor(() => expect(heard.at(-1)).toBe('closed'));
  await server.kill();
});

test('logs an unreadable message without its text, and handles the next one', async () => {
  const { server, heard, log } = await setUp();
  const frames = ['{"__tpe":"A"', '{"__tpe":"A"}', '{"__tpe":7,"data":"secret"}'];
  for (const frame of frames) await server.sendFrame(frame);
  await server.sendFrame('{"data":null}');
  await vi.waitFor(() => expect(heard).toEqual(['ConnectionId', null]));
  expect(log().match(/Failed to process message from WS/g)).toHaveLength(frames.length);
  expect(log()).toContain('Failed to read WSMessage.data');
  expect(log()).not.toMatch(/secret|\?a=/);
  await server.kill();
});
