import { JsonFailure } from '../core/JsonFailure';
import { Logger } from '../core/Logger';
import { parseJson } from '../core/parseJson';
import { follow, type Source } from '../core/SourceRef';
import { Effect, Scope } from '../effect';
import type { UserId } from '../messages/shared/Ids';
import { LocalStorageRuntime } from '../services/LocalStorageRuntime';
import type { MobileRuntime } from '../services/MobileRuntime';
import type { SessionContext } from './SessionContext';
import { each, Writing, writingIn } from './Writing';

const pause = '1 second';

/** Who has gone offline since the app began. */
const waiting = new WeakMap<MobileRuntime, SessionContext>();

/** What a user has written and not sent waits for them while they are offline, and when the phone ends the app. */
export const keepWriting = (context: SessionContext, scope: Scope.Scope) =>
  Effect.gen(function* () {
    const { state, userId, runtime, run } = context;
    let stored: string | undefined;
    const store = Effect.gen(function* () {
      const json = Writing.write(writingIn(context));
      if (json instanceof JsonFailure) return yield* Effect.fail(json);
      const text = JSON.stringify(json);
      if (text === stored) return;
      yield* LocalStorageRuntime.setWriting(userId, text);
      stored = text;
    });
    const storeOrLog = Effect.catch(store, (failure) =>
      Effect.sync(() => Logger.warn('What was written is not kept on the phone', failure)),
    );
    const keepCurrent = (source: Source<unknown>) =>
      follow(source, () => Effect.andThen(storeOrLog, Effect.sleep(pause)));
    for (const { source } of [state, runtime.messenger, runtime.addressBook]) {
      yield* run(keepCurrent(source), 'Failed to keep what was written');
    }
    const end = Effect.andThen(
      Effect.sync(() => waiting.set(runtime, context)),
      storeOrLog,
    );
    yield* Scope.addFinalizer(scope, end);
  });

/** What this user had written, if anything. */
export const keptWriting = (runtime: MobileRuntime, userId: UserId): Effect.Effect<Writing | undefined> =>
  Effect.gen(function* () {
    const before = waiting.get(runtime);
    waiting.delete(runtime);
    if (before?.userId === userId) {
      const writing = writingIn(before); // a comment that could not be sent has come back there meanwhile
      // What is still on its way arrives without us.
      return { ...writing, comments: each(writing.comments, (held) => ({ ...held, sending: [] })) };
    }
    const text = yield* LocalStorageRuntime.writing(userId);
    if (text === undefined) return undefined;
    const json = parseJson(text);
    const writing = json instanceof JsonFailure ? json : Writing.read(json);
    if (writing instanceof JsonFailure) {
      Logger.warn('What was written cannot be read any more', writing.place);
      return undefined;
    }
    yield* runtime.messenger.giveBack(writing.conversations, userId);
    yield* runtime.addressBook.giveBack(writing.contacts);
    return writing;
  });
