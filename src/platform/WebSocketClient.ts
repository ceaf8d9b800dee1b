import { Effect } from '../effect';

export interface WebSocketEvents {
  readonly message: (text: string) => void;
  readonly open: () => void;
  readonly error: (message: string) => void;
  readonly close: () => void;
}

/** The close code of a connection that was lost or never opened. */
const abnormalClosure = 1006;

/** Opens a connection, which reports its state through events. If it fails, `error` is called before `close`. */
export const openWebSocket = (
  url: string,
  protocol: string,
  events: WebSocketEvents,
): Effect.Effect<{ readonly close: Effect.Effect<void> }, Error> =>
  Effect.try({
    try: () => {
      const socket = new WebSocket(url, protocol);
      let closing = false;
      const close = () => {
        closing = true;
        socket.close();
      };
      // Android ignores a close request before the connection is open, so it is repeated here.
      socket.onopen = () => (closing ? socket.close() : events.open());
      socket.onmessage = ({ data }) => events.message(String(data));
      socket.onclose = ({ code }) => {
        if (code === abnormalClosure) events.error('The connection failed');
        events.close();
      };
      return { close: Effect.sync(close) };
    },
    catch: () => new Error('Invalid URL'), // the exception quotes the address with its token
  });
