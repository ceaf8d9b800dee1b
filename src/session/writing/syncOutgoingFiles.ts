import { forEachValue } from '../../core/SourceRef';
import { Effect } from '../../effect';
import * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import type { OutgoingUpload } from '../../services/files/OutgoingFiles';
import type { Chats } from '../chat/Chats';
import type { SessionContext } from '../SessionContext';
import type { Comments } from '../task/Comments';

/**
 * Copies the outgoing files to the state. After an upload, posts the file in its chat, or loads the comment that
 * contains the file.
 */
export const syncOutgoingFiles = (
  { runtime, state, userId, run }: SessionContext,
  chats: Pick<Chats, 'open' | 'sendContent'>,
  comments: Pick<Comments, 'reload'>,
) => {
  const { source, remove } = runtime.outgoingFiles;
  const finishUpload = ({ id, room, commentOn, progress }: OutgoingUpload) =>
    Effect.gen(function* () {
      if (progress.__tpe !== 'Done') return;
      if (commentOn) yield* Effect.ignore(comments.reload(commentOn)); // the comment is not always pushed
      if (room) {
        if (!state.now().messaging.chats.has(RoomIdSyntax.toChatId(room, userId))) yield* chats.open(room);
        yield* chats.sendContent(room, { __tpe: 'ClientFileContent', ...progress.file });
      }
      yield* remove(id);
    });
  let previousFiles: readonly OutgoingUpload[] = [];
  return forEachValue(source, (outgoingFiles) =>
    Effect.gen(function* () {
      yield* state.part('outgoingFiles').set(outgoingFiles);
      const news = outgoingFiles.filter((file) => !previousFiles.includes(file));
      previousFiles = outgoingFiles;
      // Runs in the background, so that no file delays another.
      for (const file of news) yield* run(finishUpload(file), 'Failed to finish an upload');
    }),
  );
};
