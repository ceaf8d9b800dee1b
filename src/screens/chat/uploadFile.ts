import type { Json } from '../../core/Codec';
import type { HttpService } from '../../core/HttpService';
import { Logger } from '../../core/Logger';
import { run } from '../../core/work';
import { Effect } from '../../effect';
import * as FileTransfer from '../../platform/FileTransfer';
import type { PickedFile } from '../../platform/PickedFile';
import { sendFile } from '../../services/files/sendFile';
import type { FileUploadIndicator } from '../../session/FileUploadIndicator';
import { easeNextLayout } from '../../ui/native/motion';

type Step = Effect.Effect<unknown, unknown>;

interface ChatUpload {
  readonly file: PickedFile;
  readonly path: string;
  /** The upload that the chat shows already: a second one does not start. */
  readonly current: FileUploadIndicator | undefined;
  readonly show: (upload: FileUploadIndicator | undefined) => Step;
  /** Gets what the server answered when it took the file. */
  readonly finish: (answer: Json) => Step;
}

/** Sends a file to a chat, which shows the progress until all is done or has failed. */
export const uploadFile = (
  http: Pick<HttpService, 'token'>,
  { file, path, current, show, finish }: ChatUpload,
  transfer = FileTransfer.upload,
): Step => {
  if (current) return Effect.sync(() => Logger.warn('File upload already in progress'));

  const showSent = (sentBytes: number, totalBytes: number) => show({ fileName: file.fileName, totalBytes, sentBytes });
  const animated = (change: Step) => {
    easeNextLayout();
    return Effect.ignore(change);
  };
  const onProgress = (sent: number, total: number) => {
    run(showSent(sent, total), 'Failed to show the progress of a file');
  };
  return Effect.suspend(() => animated(showSent(0, file.fileSize))).pipe(
    Effect.andThen(Effect.flatMap(sendFile(http, { file, path, onProgress }, transfer), finish)),
    Effect.ensuring(Effect.suspend(() => animated(show(undefined)))),
  );
};
