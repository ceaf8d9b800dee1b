import type { WebSocket } from 'ws';
import { type AnyCodec, rawObject, type Type } from '../src/core/Codec';
import { JsonFailure } from '../src/core/JsonFailure';
import { AddressBookUpdate } from '../src/messages/addressbook/AddressBookUpdate';
import { ContactContentUpdate } from '../src/messages/addressbook/ContactContentUpdate';
import { ActiveCallState } from '../src/messages/call/ActiveCallState';
import { ConfigurationUpdate } from '../src/messages/config/ConfigurationUpdate';
import { ConnectionId } from '../src/messages/config/ConnectionId';
import { ClientNotification } from '../src/messages/feed/ClientNotification';
import { ClientMessageUpdate } from '../src/messages/messaging/ClientMessageUpdate';
import type { ContactId, CxId, TaskId, UserId, WorkspaceId } from '../src/messages/shared/Ids';
import { ClientTaskNotification } from '../src/messages/task/ClientTaskNotification';
import type { TaskQuery } from '../src/messages/task/TaskQuery';
import { TaskQueryNotification } from '../src/messages/task/TaskQueryNotification';
import { UserAndTeamProfileUpdate } from '../src/messages/user/UserAndTeamProfileUpdate';
import { UserStateUpdate } from '../src/messages/user/UserStateUpdate';
import { newId } from './company/newId';
import { refuse } from './reply';

const messages = {
  ActiveCallState,
  AddressBookUpdate,
  ClientMessageUpdate,
  ClientNotification,
  ClientTaskNotification,
  ConfigurationUpdate,
  ConnectionId,
  ContactContentUpdate,
  /** Raw JSON, because the codecs of gateways refuse to write secrets. */
  GatewayUpdate: rawObject,
  TaskQueryNotification,
  UserAndTeamProfileUpdate,
  UserStateUpdate,
};
/** The types of push messages, keyed by type name. */
export type PushMessages = { readonly [Name in keyof typeof messages]: Type<(typeof messages)[Name]> };

/** The push connection of a client, with the client's subscriptions. */
export interface Connection {
  readonly cxId: CxId;
  readonly userId: UserId;
  /** The query whose results the client shows in its task list. */
  taskList?: { readonly query: TaskQuery; readonly workspaceId?: WorkspaceId };
  /** The tasks that are open in the client. */
  openTasks: ReadonlySet<TaskId>;
  openContacts: ReadonlySet<ContactId>;
}
/** Decides which connections get a push message. */
export type Audience = (connection: Connection) => boolean;

export const everyone: Audience = () => true;
export const clientsOf = (...userIds: readonly UserId[]): Audience => {
  const wanted = new Set(userIds);
  return ({ userId }) => wanted.has(userId);
};

/** Creates the push channel of a company. Servers that share the company also share the channel. */
export const makeChannel = () => {
  const connections = new Map<WebSocket, Connection>();

  const push = <Name extends keyof PushMessages>(to: Audience, type: Name, message: PushMessages[Name]) => {
    const codec: AnyCodec = messages[type];
    const data = codec.write(message);
    if (data instanceof JsonFailure) throw new Error(data.message);
    const frame = JSON.stringify({ __tpe: type, data });
    for (const [socket, connection] of connections) if (to(connection)) socket.send(frame);
  };

  return {
    push,
    connections: (): readonly Connection[] => [...connections.values()],
    /** Returns the user's connection with this id. Users cannot change the subscriptions of other users. */
    connectionOf: (userId: UserId, cxId: CxId): Connection =>
      [...connections.values()].find((one) => one.cxId === cxId && one.userId === userId) ??
      refuse(404, 'No such connection'),
    disconnect: (userId: UserId) => {
      for (const [socket, connection] of connections) if (connection.userId === userId) socket.close();
    },
    /** Registers a client and sends it the id of its connection. */
    connect: (socket: WebSocket, userId: UserId): Connection => {
      const connection: Connection = { cxId: newId(), userId, openTasks: new Set(), openContacts: new Set() };
      connections.set(socket, connection);
      socket.on('close', () => connections.delete(socket));
      socket.on('error', () => socket.terminate());
      push((other) => other === connection, 'ConnectionId', { cxId: connection.cxId });
      return connection;
    },
  };
};
