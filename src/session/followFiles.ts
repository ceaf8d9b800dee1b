import { change } from '../core/change';
import { follow } from '../core/SourceRef';
import { Effect } from '../effect';
import { chatId } from '../messages/messaging/RoomIdSyntax';
import type { Chats } from './Chats';
import type { SessionContext } from './SessionContext';

/** Lets the state show the files on their way, and writes the pictures that have arrived into their chats. */
export const followFiles = ({ runtime, state, userId }: SessionContext, chats: Pick<Chats, 'open' | 'write'>) => {
  const { source, remove, resume } = runtime.outgoingFiles;
  const show = follow(source, (outgoingFiles) =>
    Effect.gen(function* () {
      yield* state.update((held) => change(held, { outgoingFiles }));
      for (const { id, room, progress } of outgoingFiles) {
        if (!room || progress.__tpe !== 'Done') continue;
        if (!state.now().messaging.chats.has(chatId(room, userId))) yield* chats.open(room);
        yield* chats.write(room, { __tpe: 'ClientFileContent', ...progress.file });
        yield* remove(id);
      }
    }),
  );
  return Effect.andThen(resume, show);
};
