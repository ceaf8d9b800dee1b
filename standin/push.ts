import type { WebSocket } from 'ws';
import type { Json } from '../src/core/Codec';
import type { CxId, UserId } from '../src/messages/shared/Ids';
import { newId } from './company/newId';

/** The push channel of a company: its connected clients, on whichever server. */
export const makeChannel = () => {
  const connections = new Map<WebSocket, { readonly cxId: CxId; readonly userId: UserId }>();
  const send = (socket: WebSocket, __tpe: string, data: Json) => socket.send(JSON.stringify({ __tpe, data }));
  return {
    connect: (socket: WebSocket, userId: UserId) => {
      const cxId: CxId = newId();
      connections.set(socket, { cxId, userId });
      socket.on('close', () => connections.delete(socket));
      socket.on('error', () => socket.terminate());
      send(socket, 'ConnectionId', { cxId });
    },
    /** Sends a message to one connection, to all connections of one user, or to everyone. */
    push: (to: CxId | UserId | 'everyone', type: string, data: Json) => {
      for (const [socket, { cxId, userId }] of connections) {
        if (to === 'everyone' || to === cxId || to === userId) send(socket, type, data);
      }
    },
  };
};
