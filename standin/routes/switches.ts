import { boolean, int32, int64, type Json, rawObject, record, text } from '../../src/core/Codec';
import { FacebookPsid } from '../../src/messages/shared/Ids';
import { writeAsCustomer } from '../changes/messengerMessages';
import type { Company } from '../company/company';
import { createCompany } from '../company/sample';
import { Fault } from '../faults';
import { json, makeErrorReply, noContent } from '../reply';
import { path, route } from '../route';

interface Servers {
  /** Opens another server and resolves with its port. */
  readonly open: (company: Company, sendsInitialState: boolean) => Promise<number>;
  /** Stops a server and closes its connections. Resolves with false if no server has this port. */
  readonly kill: (port: number) => Promise<boolean>;
}

/** Routes for tests only. The first two open and stop servers, the others control the server that gets the request. */
export const switches = (servers: Servers) => [
  route({
    method: 'POST',
    path: path`/switches/servers`,
    access: 'open',
    body: record('OpenServer', { fresh: boolean, sendsInitialState: boolean }),
    respond: async ({ company, body: { fresh, sendsInitialState } }) =>
      json(int32, await servers.open(fresh ? createCompany() : company, sendsInitialState)),
  }),
  route({
    method: 'DELETE',
    path: path`/switches/servers/${int64}`,
    access: 'open',
    respond: async ({ pathValues: [port] }) =>
      (await servers.kill(port)) ? noContent : makeErrorReply(404, 'No such server'),
  }),
  route({
    method: 'POST',
    path: path`/switches/faults`,
    access: 'open',
    body: Fault,
    respond: ({ server, body }) => {
      server.faults.add(body);
      return noContent;
    },
  }),
  route({
    method: 'DELETE',
    path: path`/switches/faults`,
    access: 'open',
    respond: ({ server }) => {
      server.faults.clearFaults();
      return noContent;
    },
  }),
  route({
    method: 'DELETE',
    path: path`/switches/held`,
    access: 'open',
    respond: ({ server }) => {
      server.faults.release();
      return noContent;
    },
  }),
  route({
    method: 'POST',
    path: path`/switches/customers/${FacebookPsid}`,
    access: 'open',
    body: text,
    respond: ({ company, pathValues: [chatRoom], body }) => {
      writeAsCustomer(company, chatRoom, body);
      return noContent;
    },
  }),
  route({
    method: 'GET',
    path: path`/switches/requests`,
    access: 'open',
    respond: ({ server }) => json(rawObject, server.requests as unknown as Json),
  }),
  route({
    method: 'DELETE',
    path: path`/switches/tokens`,
    access: 'open',
    respond: ({ server }) => {
      server.tokens.clear();
      return noContent;
    },
  }),
  route({
    method: 'DELETE',
    path: path`/switches/sockets`,
    access: 'open',
    respond: ({ server }) => {
      for (const socket of server.sockets.clients) socket.terminate();
      return noContent;
    },
  }),
  route({
    method: 'POST',
    path: path`/switches/frames`,
    access: 'open',
    body: text,
    respond: ({ server, body }) => {
      for (const socket of server.sockets.clients) socket.send(body);
      return noContent;
    },
  }),
];
