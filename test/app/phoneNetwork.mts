import { WebSocket } from 'ws';

type Emit = (event: string, payload: unknown) => void;
interface Sent {
  readonly method: string;
  readonly url: string;
  readonly headers: Record<string, string>;
  readonly data: { readonly string?: string };
}
type AndroidRequest = [method: string, url: string, id: number, headers: [string, string][], data: Sent['data']];
type IosRequest = [request: Sent, setId: (id: number) => void];

/** Creates the native modules behind `XMLHttpRequest` and `WebSocket`. They send everything to `service`. */
export const makeNetworkModules = (service: string, emit: Emit) => {
  const addressOf = (url: string) => {
    const { pathname, search } = new URL(url);
    return new URL(pathname + search, service);
  };
  const running = new Map<number, AbortController>();
  const sockets = new Map<number, WebSocket>();
  let lastId = 0;

  const send = async (id: number, { method, url, headers, data: { string: body } }: Sent) => {
    const request = new AbortController();
    running.set(id, request);
    try {
      const answer = await fetch(addressOf(url), { method, headers, signal: request.signal, ...(body && { body }) });
      const text = await answer.text();
      emit('didReceiveNetworkResponse', [id, answer.status, Object.fromEntries(answer.headers), url]);
      emit('didReceiveNetworkData', [id, text]);
      emit('didCompleteNetworkResponse', [id, '', false]);
    } catch (error) {
      if (!request.signal.aborted) emit('didCompleteNetworkResponse', [id, String(error), false]);
    }
    running.delete(id);
  };

  return {
    Networking: {
      sendRequest: (...args: AndroidRequest | IosRequest) => {
        if (args.length > 2) {
          const [method, url, id, headers, data] = args as AndroidRequest;
          send(id, { method, url, headers: Object.fromEntries(headers), data });
        } else {
          const [request, setId] = args as IosRequest;
          const id = ++lastId;
          setId(id);
          send(id, request);
        }
      },
      abortRequest: (id: number) => running.get(id)?.abort(),
      addListener: () => {},
      removeListeners: () => {},
    },
    WebSocketModule: {
      connect: (url: string, protocols: string[] | null, _options: object, id: number) => {
        const socket = new WebSocket(addressOf(url), protocols ?? []);
        sockets.set(id, socket);
        socket.on('open', () => emit('websocketOpen', { id, protocol: socket.protocol }));
        socket.on('message', (data) => emit('websocketMessage', { id, type: 'text', data: String(data) }));
        socket.on('error', ({ message }) => emit('websocketFailed', { id, message }));
        socket.on('close', (code, reason) => emit('websocketClosed', { id, code, reason: String(reason) }));
      },
      send: (text: string, id: number) => sockets.get(id)?.send(text),
      close: (code: number, reason: string, id: number) => sockets.get(id)?.close(code, reason),
      addListener: () => {},
      removeListeners: () => {},
    },
  };
};
