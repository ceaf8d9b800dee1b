import { expect, test } from 'vitest';
import type { WebSocket } from 'ws';
import { region } from './company/configuration';
import { newId } from './company/newId';
import { clientsOf, everyone, makeChannel } from './push';

test('sends a message to one connection, to all connections of a user, or to everyone', () => {
  const { connect, push } = makeChannel();
  const [ann, petr] = [newId<'User'>(), newId<'User'>()];
  const clients = [ann, ann, petr].map((userId) => {
    const frames: string[] = [];
    const socket = { on: () => socket, send: (frame: string) => frames.push(JSON.parse(frame).data.__tpe ?? 'first') };
    return { frames, connection: connect(socket as unknown as WebSocket, userId) };
  });
  push((one) => one === clients[1]!.connection, 'TaskQueryNotification', { __tpe: 'AllSent' });
  push(clientsOf(ann), 'ClientNotification', { __tpe: 'UnSeenCountUpdated', count: 1 });
  push(everyone, 'ConfigurationUpdate', { __tpe: 'RegionUpdate', region });
  expect(clients.map(({ frames }) => frames)).toEqual([
    ['first', 'UnSeenCountUpdated', 'RegionUpdate'],
    ['first', 'AllSent', 'UnSeenCountUpdated', 'RegionUpdate'],
    ['first', 'RegionUpdate'],
  ]);
});
