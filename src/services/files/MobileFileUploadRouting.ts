import type { HttpService } from '../../core/HttpService';
import type { Id } from '../../core/Id';
import { JsonFailure } from '../../core/JsonFailure';
import { Logger } from '../../core/Logger';
import { makeSourceRef, type Source } from '../../core/SourceRef';
import { startForGood } from '../../core/work';
import { Base64Url, Effect } from '../../effect';
import { FileId } from '../../messages/shared/Ids';
import type { PickedFile } from '../../platform/PickedFile';
import { sendFile } from './sendFile';
import { FileSpace, type UploadProgress } from './UploadProgress';

interface RunningUpload {
  readonly progress: Source<UploadProgress>;
  /** Shown at once. The transfer itself goes on, and its end is still told. */
  readonly cancel: Effect.Effect<void>;
}

export const makeFileUploadRouting = (http: HttpService) => ({
  /** Yields at once; the progress tells how the upload goes and ends. */
  upload: (id: Id, file: PickedFile, space: FileSpace): Effect.Effect<RunningUpload> =>
    Effect.gen(function* () {
      const progress = makeSourceRef<UploadProgress>({ __tpe: 'Uploading', percent: 0 });
      let cancelled = false;

      const sending = sendFile(http, {
        file,
        path: `/file-upload/upload/${id}`,
        headers: [
          ['Accept', '*/*'],
          ['x-quelvan-file-space', Base64Url.encodePadded(JSON.stringify(FileSpace.write(space)))],
        ],
        onProgress: (sent, total) => {
          const percent = total > 0 ? (sent / total) * 100 : 0;
          if (!cancelled) Effect.runSync(progress.set({ __tpe: 'Uploading', percent }));
        },
      });
      const end = Effect.match(sending, {
        onSuccess: (answer): UploadProgress => {
          const fileId = FileId.read(answer);
          if (fileId instanceof JsonFailure) return { __tpe: 'Failed', reason: 'Broken', message: fileId.place };
          const { fileName, type: mimeType, fileSize: size } = file;
          return { __tpe: 'Done', file: { fileName, mimeType, size, fileId } };
        },
        onFailure: ({ reason, message }): UploadProgress => {
          Logger.error(`Failed to upload file: ${file.fileName}`, message);
          return { __tpe: 'Failed', reason, message };
        },
      });
      yield* startForGood(Effect.flatMap(end, progress.set), 'Failed to upload a file');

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
