import { LayoutAnimation } from 'react-native';
import type { Json } from '../../core/Codec';
import { contentDisposition } from '../../core/fileNames';
import { tokenHeader } from '../../core/HttpRequest';
import { url } from '../../core/HttpServer';
import type { HttpService } from '../../core/HttpService';
import { JsonFailure } from '../../core/JsonFailure';
import { Logger } from '../../core/Logger';
import { parseJson } from '../../core/parseJson';
import { run } from '../../core/work';
import { Effect, Result } from '../../effect';
import type { PickedFile } from '../../platform/DocumentPicker';
import * as FileTransfer from '../../platform/FileTransfer';
import type { FileUploadIndicator } from '../../session/FileUploadIndicator';
import type { Action } from '../../ui/framework/component';

export interface ChatUpload {
  readonly file: PickedFile;
  readonly path: string;
  /** The upload that the chat shows already: a second one does not start. */
  readonly current: FileUploadIndicator | undefined;
  readonly show: (upload: FileUploadIndicator | undefined) => Action;
  /** Gets what the server answered, or nothing where it did not take the file. */
  readonly finish: (answer: Json | undefined) => Action;
}

/** Sends a file to a chat, which shows the progress until all is done or has failed. */
export const uploadFile = (
  http: Pick<HttpService, 'token'>,
  { file, path, current, show, finish }: ChatUpload,
  transfer = FileTransfer.upload,
): Action => {
  if (current) return Effect.sync(() => Logger.warn('File upload already in progress'));

  const showSent = (sentBytes: number, totalBytes: number) => show({ fileName: file.fileName, totalBytes, sentBytes });
  const animated = (change: Action) => {
    LayoutAnimation.easeInEaseOut();
    return Effect.ignore(change);
  };
  const answer = Effect.gen(function* () {
    const token = yield* Effect.result(http.token({ verify: true }));
    if (Result.isFailure(token)) {
      Logger.error('Unable to refresh HTTP token', token.failure);
      return undefined;
    }
    const { status, text } = yield* transfer({
      url: url(token.success.server, path),
      uri: file.uri,
      headers: [
        tokenHeader(token.success.text),
        ['Content-Disposition', contentDisposition(file.fileName)],
        ['Content-Type', file.type],
      ],
      onProgress: (sent, total) => run(showSent(sent, total), 'Failed to show the progress of a file'),
    });
    const json = status >= 200 && status <= 299 ? parseJson(text) : undefined;
    return json instanceof JsonFailure ? undefined : json;
  });

  return Effect.suspend(() => animated(showSent(0, file.fileSize))).pipe(
    Effect.andThen(Effect.flatMap(answer, finish)),
    Effect.ensuring(Effect.suspend(() => animated(show(undefined)))),
  );
};
