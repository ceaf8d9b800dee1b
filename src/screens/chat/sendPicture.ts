import { change } from '../../core/change';
import { JsonFailure } from '../../core/JsonFailure';
import { Effect } from '../../effect';
import type { RoomId } from '../../messages/messaging/RoomId';
import { chatId } from '../../messages/messaging/RoomIdSyntax';
import { FileId } from '../../messages/shared/Ids';
import { pickImage } from '../../platform/DocumentPicker';
import { chatPath } from '../../services/api/MessagingRouting';
import type { FileUploadIndicator } from '../../session/FileUploadIndicator';
import type { Session } from '../../session/Session';
import { orTell } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';
import { uploadFile } from './uploadFile';

/** Lets the user choose a picture, and writes it into the chat once the service has it. */
export const sendPicture = ({ runtime, state, userId, chats, notices, run }: Session, room: RoomId) => {
  const send = Effect.gen(function* () {
    const file = yield* pickImage;
    if (!file) return;
    const { fileName, type: mimeType, fileSize: size } = file;
    const { messaging } = yield* state.get;
    const upload = uploadFile(runtime.httpService, {
      file,
      path: `/${chatPath(room)}/file`,
      current: messaging.chats.get(chatId(room, userId))?.upload,
      show: (shown: FileUploadIndicator | undefined) => chats.change(room, (chat) => change(chat, { upload: shown })),
      finish: (answer) => {
        const fileId = FileId.read(answer);
        return fileId instanceof JsonFailure
          ? Effect.fail(fileId)
          : chats.write(room, { __tpe: 'ClientFileContent', fileName, mimeType, size, fileId });
      },
    });
    const sending = orTell({ notices }, upload, Labels.notDone.fileSent, 'Failed to send a picture');
    yield* run(sending, 'Failed to send a picture');
  });
  return orTell({ notices }, send, Labels.notDone.fileSent, 'Failed to pick a picture');
};
