import { Effect } from '../effect';

export interface WebSocketEvents {
  readonly message: (text: string) => void;
  readonly open: () => void;
  readonly error: (message: string) => void;
  readonly close: () => void;
}

/** What a connection closes with that has broken off. */
const brokenOff = 1006;

/** Starts a connection. What becomes of it is told by the events; one that breaks off tells an error before its close. */
export const openWebSocket = (
  url: string,
  protocol: string,
  on: WebSocketEvents,
): Effect.Effect<{ readonly close: Effect.Effect<void> }, Error> =>
  Effect.try({
    try: () => {
      const socket = new WebSocket(url, protocol);
      let closing = false;
      const close = () => {
        closing = true;
        socket.close();
      };
      // Android ignores a close before the connection stands, so it is asked again.
      socket.onopen = () => (closing ? socket.close() : on.open());
      socket.onmessage = ({ data }) => on.message(String(data));
      socket.onclose = ({ code }) => {
        if (code === brokenOff) on.error('The connection failed');
        on.close();
      };
      return { close: Effect.sync(close) };
    },
    catch: () => new Error('The address is not valid'), // the exception's own text quotes it, token and all
  });
