import type { HttpService } from '../../core/HttpService';
import type { Id } from '../../core/Id';
import { makeSourceRef, type Source } from '../../core/SourceRef';
import { startForGood } from '../../core/work';
import { Base64Url, Effect } from '../../effect';
import type { PickedFile } from '../../platform/PickedFile';
import { sendFile } from './sendFile';
import { FileSpace, type UploadProgress } from './UploadProgress';

interface RunningUpload {
  readonly progress: Source<UploadProgress>;
  /** Shown at once. The transfer itself goes on, and its end is still told. */
  readonly cancel: Effect.Effect<void>;
}

/** Where a file is sent that nothing on the service waits for yet. */
export const uploadTo = (space: FileSpace, id: Id) => ({
  id,
  path: `/file-upload/upload/${id}`,
  headers: [['x-quelvan-file-space', Base64Url.encodePadded(JSON.stringify(FileSpace.write(space)))]] as const,
});

export const makeFileUploadRouting = (http: HttpService) => ({
  /** Yields at once; the progress tells how the upload goes and ends. */
  upload: (id: Id, file: PickedFile, space: FileSpace): Effect.Effect<RunningUpload> =>
    Effect.gen(function* () {
      const progress = makeSourceRef<UploadProgress>({ __tpe: 'Uploading', percent: 0 });
      let cancelled = false;

      const end = sendFile(http, {
        file,
        ...uploadTo(space, id),
        show: (next) => (cancelled ? Effect.void : progress.set(next)),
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
