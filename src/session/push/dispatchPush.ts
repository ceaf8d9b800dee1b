import { JsonFailure } from '../../core/JsonFailure';
import { Logger } from '../../core/Logger';
import type { WSMessage } from '../../core/WSMessage';
import { Effect } from '../../effect';
import { readerFor, type ServerMessage } from '../../services/ServerMessage';
import type { PushRow, SessionParts } from './PushRow';
import { pushTable } from './pushTable';

/** Handles a push message as its row in `pushTable` says. */
export const handlePush = (parts: SessionParts, { type, message }: ServerMessage): Effect.Effect<void> => {
  const name = '__tpe' in message ? message.__tpe : type;
  const rows = pushTable[type] as Readonly<Record<string, PushRow<typeof message>>> | undefined;
  const row = rows?.[name];
  if (!row) return Effect.sync(() => Logger.warn('Unhandled WS message: ', name));
  const { state, userId, run } = parts;
  return Effect.gen(function* () {
    const states = yield* state.modify((before) => {
      const after = row.change?.(before, message, userId) ?? before;
      return [after, { before, after }];
    });
    if (row.work) yield* run(row.work(parts, message, states), 'Failed to process message from WS', name);
  });
};

/** Parses and handles a WebSocket frame. Errors contain no data from the frame, because they are logged. */
export const dispatchPush = (parts: SessionParts, { __tpe, data }: WSMessage): Effect.Effect<void, Error> =>
  Effect.suspend(() => {
    const pushed = readerFor(__tpe, data);
    return pushed instanceof JsonFailure ? Effect.fail(new Error(pushed.safeMessage)) : handlePush(parts, pushed);
  });
