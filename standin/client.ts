import type { HttpServer } from '../src/core/HttpServer';
import type { Fault } from './faults';
import type { LoggedRequest } from './server';

/** Controls one server of the local service from a test. Being an `HttpServer`, it can be passed to the app. */
export interface StandinServer extends HttpServer {
  readonly url: string;
  /** Invalidates all tokens of this server, which then responds to them with status 412. */
  readonly expireTokens: () => Promise<void>;
  /** Simulates a fault for the next requests whose path matches. */
  readonly simulateFault: (fault: Fault) => Promise<void>;
  /** Drops the faults that no request has met yet. */
  readonly endFaults: () => Promise<void>;
  /** Releases the requests held back by the faults `held` and `slow`. */
  readonly release: () => Promise<void>;
  /** Cuts all push connections. */
  readonly cutSockets: () => Promise<void>;
  /** Sends a raw text to all push connections. */
  readonly sendFrame: (frame: string) => Promise<void>;
  /** Simulates a messenger message from a customer. */
  readonly customerWrites: (chatRoom: string, text: string) => Promise<void>;
  /** The last 1000 requests, oldest first, without CORS preflights and requests to `/switches`. */
  readonly requests: () => Promise<readonly LoggedRequest[]>;
}
export interface OpenedServer extends StandinServer {
  /** Stops the server at once and closes all its connections. */
  readonly kill: () => Promise<void>;
}

const ask = async (method: string, url: string, body?: unknown) => {
  const json = { headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) };
  const answer = await fetch(url, { method, ...(body !== undefined && json) });
  if (!answer.ok) throw new Error(`${method} ${url}: ${answer.status} ${await answer.text()}`);
  return answer.status === 204 ? undefined : answer.json();
};

/** Returns the server at an address, by default the one that served the current page. */
export const serverAt = (address: string = location.origin): StandinServer => {
  const { origin, hostname, port } = new URL(address);
  return {
    hostName: hostname,
    port: Number(port),
    secure: false,
    url: origin,
    expireTokens: () => ask('DELETE', `${origin}/switches/tokens`),
    simulateFault: (fault) => ask('POST', `${origin}/switches/faults`, fault),
    endFaults: () => ask('DELETE', `${origin}/switches/faults`),
    release: () => ask('DELETE', `${origin}/switches/held`),
    cutSockets: () => ask('DELETE', `${origin}/switches/sockets`),
    sendFrame: (frame) => ask('POST', `${origin}/switches/frames`, frame),
    customerWrites: (chatRoom, text) => ask('POST', `${origin}/switches/customers/${chatRoom}`, text),
    requests: () => ask('GET', `${origin}/switches/requests`),
  };
};

/**
 * Opens another server `beside` a running one (in Node, one from `listen`), for the same company or a `fresh` one.
 * If the server `greets`, new push connections get the initial state that the app needs, otherwise only later changes.
 */
export const openServer = async ({
  beside = serverAt(),
  fresh = false,
  greets = false,
} = {}): Promise<OpenedServer> => {
  const servers = `${beside.url}/switches/servers`;
  const port = await ask('POST', servers, { fresh, greets });
  return { ...serverAt(`http://127.0.0.1:${port}`), kill: () => ask('DELETE', `${servers}/${port}`) };
};
