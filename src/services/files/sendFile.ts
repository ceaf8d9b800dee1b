import { contentDisposition } from '../../core/fileNames';
import { type HttpHeader, tokenHeader } from '../../core/HttpRequest';
import { url } from '../../core/HttpServer';
import type { HttpService } from '../../core/HttpService';
import { JsonFailure } from '../../core/JsonFailure';
import { parseJson } from '../../core/parseJson';
import type { RequestFailure } from '../../core/RequestFailure';
import { runInBackground } from '../../core/work';
import { Effect } from '../../effect';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import { FileId } from '../../messages/shared/Ids';
import * as FileTransfer from '../../platform/FileTransfer';
import type { PickedFile } from '../../platform/PickedFile';
import { failureReasonFromStatus, toFailureReason } from '../api/operation';

interface FileToSend {
  readonly file: PickedFile;
  readonly path: string;
  readonly headers?: readonly HttpHeader[];
  /** The id under which the service expects the file. Without it, the service assigns an id and returns it. */
  readonly fileId?: FileId;
  readonly showProgress: (percent: number) => Effect.Effect<unknown>;
}

/** Converts a picked file to the service's record of a file. */
export const toFileContent = ({ fileName, type, fileSize }: PickedFile, fileId: FileId): ClientFileContent => ({
  fileName,
  mimeType: type,
  size: fileSize,
  fileId,
});

/** Uploads a picked file, and passes the progress in percent to `showProgress`. */
export const sendFile = (
  http: Pick<HttpService, 'token'>,
  { file, path, headers = [], fileId, showProgress }: FileToSend,
  transfer = FileTransfer.upload,
): Effect.Effect<ClientFileContent, RequestFailure> =>
  Effect.gen(function* () {
    const { server, text: token } = yield* Effect.mapError(http.token({ verify: true }), (failure) => ({
      reason: toFailureReason(failure),
      message: `Error while fetching token: ${failure}`,
    }));
    let hasSentData = false; // once true, the file may have arrived even if there is no response
    const { status, text } = yield* Effect.mapError(
      transfer({
        url: url(server, path),
        uri: file.uri,
        headers: [
          tokenHeader(token),
          ['Content-Disposition', contentDisposition(file.fileName)],
          ['Content-Type', file.type],
          ['Accept', '*/*'],
          ...headers,
        ],
        onProgress: (sent, total) => {
          hasSentData ||= sent > 0;
          runInBackground(
            showProgress(total > 0 ? (sent / total) * 100 : 0),
            'Failed to show the progress of an upload',
          );
        },
      }),
      ({ reason, message }): RequestFailure => {
        const connectionFailure = hasSentData ? 'Unanswered' : 'NotArrived';
        return { reason: reason === 'gone' ? 'FileGone' : connectionFailure, message };
      },
    );
    if (status < 200 || status > 299) {
      const reason = status === 413 ? ('TooLarge' as const) : failureReasonFromStatus(status);
      return yield* Effect.fail({ reason, message: `Unexpected status: ${status}` });
    }
    const stored = fileId ?? FileId.read(parseJson(text));
    return stored instanceof JsonFailure
      ? yield* Effect.fail({ reason: 'Broken' as const, message: stored.safeMessage })
      : toFileContent(file, stored);
  });
