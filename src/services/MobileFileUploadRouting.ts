import { contentDisposition } from '../core/fileNames';
import { tokenHeader } from '../core/HttpRequest';
import { url } from '../core/HttpServer';
import type { HttpService } from '../core/HttpService';
import type { Id } from '../core/Id';
import { JsonFailure } from '../core/JsonFailure';
import { parseJson } from '../core/parseJson';
import { makeSourceRef, type Source } from '../core/SourceRef';
import { startForGood } from '../core/work';
import { Base64Url, Effect, Result } from '../effect';
import { FileId } from '../messages/shared/Ids';
import type { PickedFile } from '../platform/DocumentPicker';
import * as FileTransfer from '../platform/FileTransfer';
import { FileSpace, type UploadProgress } from './UploadProgress';

export interface RunningUpload {
  readonly progress: Source<UploadProgress>;
  /** Shown at once. The transfer itself goes on, and its end is still told. */
  readonly cancel: Effect.Effect<void>;
}

export const makeFileUploadRouting = (http: HttpService, transfer = FileTransfer.upload) => ({
  /** Yields as soon as the transfer has begun. */
  upload: (id: Id, file: PickedFile, space: FileSpace): Effect.Effect<RunningUpload, { readonly message: string }> =>
    Effect.gen(function* () {
      const { server, text: token } = yield* Effect.mapError(http.token({ verify: true }), (failure) => ({
        message: `Error while fetching token: ${failure}`,
      }));
      const progress = makeSourceRef<UploadProgress>({ __tpe: 'Uploading', percent: 0 });
      let cancelled = false;

      const outcome = ({ status, text }: { readonly status: number; readonly text: string }): UploadProgress => {
        if (status < 200 || status > 299) return { __tpe: 'Failed', message: `Unexpected status: ${status}` };
        const json = parseJson(text);
        const fileId = json instanceof JsonFailure ? json : FileId.read(json);
        if (fileId instanceof JsonFailure) return { __tpe: 'Failed', message: fileId.message };
        const { fileName, type: mimeType, fileSize: size } = file;
        return { __tpe: 'Done', file: { fileName, mimeType, size, fileId } };
      };

      const run = Effect.gen(function* () {
        const answer = yield* Effect.result(
          transfer({
            url: url(server, `/file-upload/upload/${id}`),
            uri: file.uri,
            headers: [
              tokenHeader(token),
              ['Content-Disposition', contentDisposition(file.fileName)],
              ['Content-Type', file.type],
              ['Accept', '*/*'],
              ['x-quelvan-file-space', Base64Url.encodePadded(JSON.stringify(FileSpace.write(space)))],
            ],
            onProgress: (sent, total) => {
              const percent = total > 0 ? (sent / total) * 100 : 0;
              if (!cancelled) Effect.runSync(progress.set({ __tpe: 'Uploading', percent }));
            },
          }),
        );
        yield* progress.set(
          Result.isSuccess(answer) ? outcome(answer.success) : { __tpe: 'Failed', message: answer.failure.message },
        );
      });
      yield* startForGood(run, 'Failed to upload a file');

      return {
        progress: progress.source,
        cancel: Effect.suspend(() => {
          if (cancelled) return Effect.void;
          cancelled = true;
          return progress.set({ __tpe: 'Cancelled' });
        }),
      };
    }),
});
export type MobileFileUploadRouting = ReturnType<typeof makeFileUploadRouting>;
