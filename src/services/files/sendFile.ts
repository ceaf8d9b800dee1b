import type { Json } from '../../core/Codec';
import { contentDisposition } from '../../core/fileNames';
import { type HttpHeader, tokenHeader } from '../../core/HttpRequest';
import { url } from '../../core/HttpServer';
import type { HttpService } from '../../core/HttpService';
import { JsonFailure } from '../../core/JsonFailure';
import { parseJson } from '../../core/parseJson';
import type { RequestFailure } from '../../core/RequestFailure';
import { Effect } from '../../effect';
import * as FileTransfer from '../../platform/FileTransfer';
import type { PickedFile } from '../../platform/PickedFile';
import { reasonOf, reasonOfStatus } from '../api/operation';

interface FileToSend {
  readonly file: PickedFile;
  readonly path: string;
  readonly headers?: readonly HttpHeader[];
  readonly onProgress?: (sentBytes: number, totalBytes: number) => void;
}

/** Sends a picked file to an address of the service, and yields the text of the answer. */
export const postFile = (
  http: Pick<HttpService, 'token'>,
  { file, path, headers = [], onProgress }: FileToSend,
  transfer = FileTransfer.upload,
): Effect.Effect<string, RequestFailure> =>
  Effect.gen(function* () {
    const { server, text: token } = yield* Effect.mapError(http.token({ verify: true }), (failure) => ({
      reason: reasonOf(failure),
      message: `Error while fetching token: ${failure}`,
    }));
    const { status, text } = yield* Effect.mapError(
      transfer({
        url: url(server, path),
        uri: file.uri,
        headers: [
          tokenHeader(token),
          ['Content-Disposition', contentDisposition(file.fileName)],
          ['Content-Type', file.type],
          ...headers,
        ],
        ...(onProgress && { onProgress }),
      }),
      ({ message }) => ({ reason: 'Unanswered' as const, message }),
    );
    if (status < 200 || status > 299) {
      return yield* Effect.fail({ reason: reasonOfStatus(status), message: `Unexpected status: ${status}` });
    }
    return text;
  });

/** For answers that say something. */
export const sendFile = (...given: Parameters<typeof postFile>): Effect.Effect<Json, RequestFailure> =>
  Effect.flatMap(postFile(...given), (text) => {
    const json = parseJson(text);
    return json instanceof JsonFailure
      ? Effect.fail({ reason: 'Broken', message: json.message })
      : Effect.succeed(json);
  });
