import type { HttpServer } from '../src/core/HttpServer';
import type { Fault } from './faults';
import type { LoggedRequest } from './server';

/** One server of the local service, as a test sees it. It is an `HttpServer`, so the app can be given it as it is. */
export interface StandinServer extends HttpServer {
  readonly url: string;
  /** Every token of this server is answered with 412 from now on. */
  readonly expireTokens: () => Promise<void>;
  /** Lets something go wrong with the next request whose path matches. */
  readonly fault: (fault: Fault) => Promise<void>;
  /** Forgets the faults that no request has met. */
  readonly endFaults: () => Promise<void>;
  /** Lets go what such a fault holds back. */
  readonly release: () => Promise<void>;
  /** Cuts all push connections. */
  readonly cutSockets: () => Promise<void>;
  /** Sends a text to all push connections, just as it is. */
  readonly sendFrame: (frame: string) => Promise<void>;
  /** Lets a customer write on the messenger. */
  readonly customerWrites: (chatRoom: string, text: string) => Promise<void>;
  /** The requests so far, in order, without those of this client and preflights. */
  readonly requests: () => Promise<readonly LoggedRequest[]>;
}
export interface OpenedServer extends StandinServer {
  /** Ends the server at once, with all its connections. */
  readonly kill: () => Promise<void>;
}

const ask = async (method: string, url: string, body?: unknown) => {
  const json = { headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) };
  const answer = await fetch(url, { method, ...(body !== undefined && json) });
  if (!answer.ok) throw new Error(`${method} ${url}: ${answer.status} ${await answer.text()}`);
  return answer.status === 204 ? undefined : answer.json();
};

/** The server at this address: in a page, the one that the page came from. */
export const serverAt = (address: string = location.origin): StandinServer => {
  const { origin, hostname, port } = new URL(address);
  return {
    hostName: hostname,
    port: Number(port),
    secure: false,
    url: origin,
    expireTokens: () => ask('DELETE', `${origin}/switches/tokens`),
    fault: (fault) => ask('POST', `${origin}/switches/faults`, fault),
    endFaults: () => ask('DELETE', `${origin}/switches/faults`),
    release: () => ask('DELETE', `${origin}/switches/held`),
    cutSockets: () => ask('DELETE', `${origin}/switches/sockets`),
    sendFrame: (frame) => ask('POST', `${origin}/switches/frames`, frame),
    customerWrites: (chatRoom, text) => ask('POST', `${origin}/switches/customers/${chatRoom}`, text),
    requests: () => ask('GET', `${origin}/switches/requests`),
  };
};

/**
 * Opens one more server beside another (in Node, beside one of `listen`), over the same company or a fresh one. Its push
 * connections hear only of changes, unless it `greets`: then they are first told all that the app needs to begin with.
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
