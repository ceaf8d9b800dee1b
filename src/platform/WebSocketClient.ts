import { Effect } from '../effect';

export interface WebSocketEvents {
  readonly message: (text: string) => void;
  readonly open: () => void;
  readonly error: (message: string) => void;
  readonly close: () => void;
}

/** Starts a connection. What becomes of it is told by the events; an error is always followed by a close. */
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
      socket.onerror = () => on.error('The connection failed');
      socket.onclose = () => on.close();
      return { close: Effect.sync(close) };
    },
    catch: () => new Error('The address is not valid'), // the exception's own text quotes it, token and all
  });
