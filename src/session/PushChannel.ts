import { change } from '../core/change';
import { Logger } from '../core/Logger';
import { makeWebSocketService } from '../core/WebSocketService';
import type { WSMessage } from '../core/WSMessage';
import { Deferred, Effect, Result } from '../effect';
import { isAndroid } from '../platform/Platform';
import { repeatInFront } from './repeatInFront';
import type { SessionContext } from './SessionContext';

const reconnectDelay = '5 seconds';
/** Each connection begins with its id. One without it by then is dead, though nobody has closed it. */
const timeForId = '30 seconds';
const path = isAndroid ? '/user/ws' : '/user/ws/websocket';

/** Keeps one push connection open for as long as it runs. */
export const keepConnected = (
  { runtime, state }: SessionContext,
  onMessage: (message: WSMessage) => Effect.Effect<unknown, unknown>,
  makeSocket = makeWebSocketService,
) => {
  const { httpService, userStates } = runtime;
  const staysSilent = Effect.andThen(
    Effect.sleep(timeForId),
    Effect.flatMap(state.get, ({ connectionId }) => (connectionId ? Effect.never : Effect.void)),
  );
  /** Lasts as long as the connection, or until it is clear that there will be none. */
  const connection = Effect.gen(function* () {
    yield* userStates.setMarkedUsers(new Set());
    const token = yield* Effect.result(httpService.token({ verify: true }));
    if (Result.isFailure(token)) return Logger.error('Unable to retrieve HTTP token', token.failure);
    const { server, text } = token.success;
    const socket = makeSocket();
    const lost = Deferred.makeUnsafe<void>();
    const onClose = Deferred.succeed(lost, undefined);
    yield* socket.handle({ onMessage, onClose, onError: () => onClose }); // one that cannot be made never closes
    yield* socket
      .open(server, `${path}?a=${text}`)
      .pipe(Effect.andThen(Effect.raceFirst(Deferred.await(lost), staysSilent)), Effect.ensuring(socket.close));
  });
  const disconnected = state.update((held) => change(held, { connectionId: undefined }));
  return repeatInFront(Effect.andThen(Effect.ensuring(connection, disconnected), Effect.sleep(reconnectDelay)));
};
