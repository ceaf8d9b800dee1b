import { expect, test } from 'vitest';
import type { WebSocket } from 'ws';
import { newId } from './company/newId';
import { makeChannel } from './push';

test('a message reaches one connection, all of one user, or everyone', () => {
  const { connect, push } = makeChannel();
  const [ann, petr] = [newId<'User'>(), newId<'User'>()];
  const [phone, tablet, other] = [ann, ann, petr].map((userId) => {
    const frames: { __tpe: string; data: { cxId: never } }[] = [];
    const socket = { on: () => socket, send: (frame: string) => frames.push(JSON.parse(frame)) };
    connect(socket as unknown as WebSocket, userId);
    return frames;
  });
  push(tablet![0]!.data.cxId, 'One', {});
  push(ann!, 'Own', {});
  push('everyone', 'All', null);
  const types = [phone, tablet, other].map((frames) => frames!.map(({ __tpe }) => __tpe));
  expect(types).toEqual([
    ['ConnectionId', 'Own', 'All'],
    ['ConnectionId', 'One', 'Own', 'All'],
    ['ConnectionId', 'All'],
  ]);
});
