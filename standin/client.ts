import type { HttpServer } from '../src/core/HttpServer';
import type { Fault } from './faults';
import type { LoggedRequest } from './server';

/** Lets a test control a server of the local service. Can also be passed to the app as the server to connect to. */
export interface StandinServer extends HttpServer {
  readonly url: string;
  /** Invalidates all tokens of this server, which then responds to them with status 412. */
  readonly expireTokens: () => Promise<void>;
  /** Simulates a fault for the next requests whose path matches. */
  readonly simulateFault: (fault: Fault) => Promise<void>;
  /** Stops simulating faults. Requests that are already held back still wait for `release`. */
  readonly clearFaults: () => Promise<void>;
  /** Releases the requests held back by the faults `held` and `slow`. */
  readonly release: () => Promise<void>;
  /** Cuts all push connections. */
  readonly cutSockets: () => Promise<void>;
  /** Sends a string unchanged to all push connections, for example invalid JSON. */
  readonly sendFrame: (frame: string) => Promise<void>;
  /** Simulates a messenger message from a customer. */
  readonly writeAsCustomer: (chatRoom: string, text: string) => Promise<void>;
  /** The last 1000 requests, oldest first, without CORS preflights and requests to `/switches`. */
  readonly requests: () => Promise<readonly LoggedRequest[]>;
}
export interface OpenedServer extends StandinServer {
  /** Stops the server at once and closes all its connections. */
  readonly kill: () => Promise<void>;
}

const sendRequest = async (method: string, url: string, body?: unknown) => {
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
    expireTokens: () => sendRequest('DELETE', `${origin}/switches/tokens`),
    simulateFault: (fault) => sendRequest('POST', `${origin}/switches/faults`, fault),
    clearFaults: () => sendRequest('DELETE', `${origin}/switches/faults`),
    release: () => sendRequest('DELETE', `${origin}/switches/held`),
    cutSockets: () => sendRequest('DELETE', `${origin}/switches/sockets`),
    sendFrame: (frame) => sendRequest('POST', `${origin}/switches/frames`, frame),
    writeAsCustomer: (chatRoom, text) => sendRequest('POST', `${origin}/switches/customers/${chatRoom}`, text),
    requests: () => sendRequest('GET', `${origin}/switches/requests`),
  };
};

/**
 * Opens another server. It shares the company of the running server `beside`, unless it gets a `fresh` company. With
 * `sendsInitialState`, new push connections get the initial state that the app needs, otherwise only their id and later
 * changes. In Node, `startStandin` opens the first server.
 */
export const openServer = async ({
  beside = serverAt(),
  fresh = false,
  sendsInitialState = false,
} = {}): Promise<OpenedServer> => {
  const servers = `${beside.url}/switches/servers`;
  const port = await sendRequest('POST', servers, { fresh, sendsInitialState });
  return { ...serverAt(`http://127.0.0.1:${port}`), kill: () => sendRequest('DELETE', `${servers}/${port}`) };
};
