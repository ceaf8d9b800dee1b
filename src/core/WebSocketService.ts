import { Cause, Effect } from '../effect';
import * as WebSocketClient from '../platform/WebSocketClient';
import { type HttpServer, url } from './HttpServer';
import type { HttpServiceFailure } from './HttpServiceFailure';
import { JsonFailure } from './JsonFailure';
import { Logger } from './Logger';
import { parseJson } from './parseJson';
import { WSMessage } from './WSMessage';
import { runInBackground } from './work';

interface Handlers {
  readonly onMessage: (message: WSMessage) => Effect.Effect<unknown, unknown>;
  readonly onError: (failure: HttpServiceFailure) => Effect.Effect<unknown, unknown>;
  readonly onClose: Effect.Effect<unknown, unknown>;
}
const noHandlers: Handlers = { onMessage: () => Effect.void, onError: () => Effect.void, onClose: Effect.void };

/** One push connection. Handlers may be replaced at any time. Each event goes to the current handlers. */
interface WebSocketService {
  /** Does nothing if the previous socket has not closed yet. */
  readonly open: (server: HttpServer, path: string) => Effect.Effect<void>;
  readonly setHandlers: (handlers: Partial<Handlers>) => Effect.Effect<void>;
  /** Closes the socket. Messages are ignored from now on, but `onClose` still runs. */
  readonly close: Effect.Effect<void>;
}

/** Describes a failure for the log without quoting the message, which may hold private data. */
const describeFailure = (failure: unknown) => {
  if (failure instanceof JsonFailure) return failure.safeMessage;
  return failure instanceof Error ? failure.message : String(failure);
};

const parse = (frame: string): WSMessage | JsonFailure => {
  const json = parseJson(frame);
  return json instanceof JsonFailure ? json : WSMessage.read(json);
};

export const makeWebSocketService = (openWebSocket = WebSocketClient.openWebSocket): WebSocketService => {
  let handlers = noHandlers;
  let socket: Effect.Success<ReturnType<typeof openWebSocket>> | undefined;

  const open = (server: HttpServer, path: string) =>
    Effect.gen(function* () {
      if (socket) return;
      const loggedPath = path.replace(/\?.*$/, ''); // the query string contains the token, which must not be logged
      const runHandler = (work: Effect.Effect<unknown, unknown>, done: () => void, logMessage: string) => {
        const handled = Effect.catchCause(Effect.map(work, done), (cause) =>
          Effect.fail(describeFailure(Cause.squash(cause))),
        );
        runInBackground(handled, logMessage, server, loggedPath);
      };

      const opened = yield* Effect.result(
        openWebSocket(url(server, path, true), 'quelvan.main', {
          message: (frame) => {
            const message = parse(frame);
            const handled = message instanceof JsonFailure ? Effect.fail(message) : handlers.onMessage(message);
            runHandler(handled, () => {}, 'Failed to process message from WS');
          },
          open: () => Logger.info('WS opened', server, loggedPath),
          error: (message) => {
            socket = undefined;
            const done = () => Logger.error('WS onerror', message, server, loggedPath);
            runHandler(handlers.onError('ServerUnavailable'), done, 'WS failed to signal failure');
          },
          close: () => {
            socket = undefined;
            runHandler(handlers.onClose, () => Logger.info('WS closed', server, loggedPath), 'WS Close failed');
          },
        }),
      );
      if (opened._tag === 'Success') {
        socket = opened.success;
        return;
      }
      Logger.error('Unexpected failure when opening websocket', server, loggedPath, opened.failure.message);
      yield* Effect.ignore(handlers.onError('ServerUnavailable'));
    });

  return {
    open,
    setHandlers: (next) =>
      Effect.sync(() => {
        handlers = { ...handlers, ...next };
      }),
    close: Effect.suspend(() => {
      handlers = { ...handlers, onMessage: noHandlers.onMessage };
      return socket?.close ?? Effect.void;
    }),
  };
};
