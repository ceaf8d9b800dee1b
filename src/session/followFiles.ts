import { change } from '../core/change';
import { follow } from '../core/SourceRef';
import { Effect } from '../effect';
import { chatId } from '../messages/messaging/RoomIdSyntax';
import type { Chats } from './Chats';
import type { Comments } from './Comments';
import type { SessionContext } from './SessionContext';

/** Lets the state show the files on their way. Those that have arrived then stand in their chats and comments. */
export const followFiles = (
  { runtime, state, userId }: SessionContext,
  chats: Pick<Chats, 'open' | 'write'>,
  comments: Pick<Comments, 'readNewest'>,
) => {
  const { source, remove } = runtime.outgoingFiles;
  return follow(source, (outgoingFiles) =>
    Effect.gen(function* () {
      yield* state.update((held) => change(held, { outgoingFiles }));
      for (const { id, room, commentOn, progress } of outgoingFiles) {
        if (progress.__tpe !== 'Done') continue;
        if (commentOn) yield* Effect.ignore(comments.readNewest(commentOn)); // the push is late, or there is no connection
        if (room) {
          if (!state.now().messaging.chats.has(chatId(room, userId))) yield* chats.open(room);
          yield* chats.write(room, { __tpe: 'ClientFileContent', ...progress.file });
        }
        yield* remove(id);
      }
    }),
  );
};
