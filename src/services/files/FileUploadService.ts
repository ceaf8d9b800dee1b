import { type Id, timestampMillis } from '../../core/Id';
import { makeSourceRef, type Source, type SourceRef } from '../../core/SourceRef';
import { startForGood } from '../../core/work';
import { Clock, Effect } from '../../effect';
import { getIdNow } from '../../platform/IdSource';
import type { PickedFile } from '../../platform/PickedFile';
import type { MobileFileUploadRouting } from './MobileFileUploadRouting';
import type { FileSpace, FileUpload, FinishedUpload, UploadProgress } from './UploadProgress';

const quarter = 15 * 60_000;
/** How long a failed upload is listed. */
const maxAge = 4 * quarter;

const remove = <U extends FileUpload>(uploads: readonly U[], id: Id) => uploads.filter((upload) => upload.id !== id);

/** What was stored or given up is no longer listed; what failed is. */
const progressed = <U extends FileUpload>(uploads: readonly U[], id: Id, progress: UploadProgress): readonly U[] =>
  progress.__tpe === 'Done' || progress.__tpe === 'Cancelled'
    ? remove(uploads, id)
    : uploads.map((upload) => (upload.id === id ? { ...upload, progress } : upload));

const withoutOld = (uploads: readonly FileUpload[], now: number) =>
  uploads.filter(({ id, progress }) => progress.__tpe !== 'Failed' || now - timestampMillis(id) < maxAge);

const isFinished = (progress: UploadProgress): progress is FinishedUpload => progress.__tpe !== 'Uploading';

const followToEnd = (
  progress: Source<UploadProgress>,
  each: (progress: UploadProgress) => Effect.Effect<void>,
): Effect.Effect<FinishedUpload> =>
  Effect.flatMap(progress.subscribe, ({ next }) => Effect.repeat(Effect.tap(next, each), { until: isFinished }));

/** Yields how an upload ended, once it did. */
export const awaitUpload = (progress: Source<UploadProgress>) => followToEnd(progress, () => Effect.void);

/** Also keeps the upload's entry in a list current meanwhile. */
export const trackUpload = <U extends FileUpload>(
  uploads: SourceRef<readonly U[]>,
  id: Id,
  progress: Source<UploadProgress>,
) => followToEnd(progress, (next) => uploads.update((held) => progressed(held, id, next)));

export const makeFileUploadService = (routing: MobileFileUploadRouting) => {
  const uploads = makeSourceRef<readonly FileUpload[]>([]);
  const running = new Map<Id, Effect.Effect<void>>();

  return {
    /** Running and failed ones, in the order in which they were started. */
    uploads: uploads.source,
    /** Yields at once. The progress says how it went. */
    upload: (file: PickedFile, space: FileSpace) =>
      Effect.gen(function* () {
        const id = (yield* getIdNow) as Id;
        const { progress, cancel } = yield* routing.upload(id, file, space);
        const upload: FileUpload = {
          id,
          fileName: file.fileName,
          uri: file.uri,
          progress: { __tpe: 'Uploading', percent: 0 },
        };
        running.set(id, cancel);
        yield* uploads.update((held) => [...held, upload]);
        const forget = Effect.sync(() => running.delete(id));
        yield* startForGood(Effect.ensuring(trackUpload(uploads, id, progress), forget), 'Failed to follow an upload');
        return { upload, progress };
      }),
    /** Stops an upload, or takes a failed one from the list. */
    cancelUpload: (id: Id) => Effect.suspend(() => running.get(id) ?? uploads.update((held) => remove(held, id))),
    /** For the moment at which somebody else signs in. */
    reset: Effect.suspend(() =>
      Effect.andThen(
        Effect.forEach([...running.values()], (cancel) => cancel, { discard: true }),
        uploads.set([]),
      ),
    ),
    /** Forgets the uploads that failed long ago, for as long as it runs. */
    pruneUploads: Effect.sleep(quarter).pipe(
      Effect.andThen(Clock.currentTimeMillis),
      Effect.flatMap((now) => uploads.update((held) => withoutOld(held, now))),
      Effect.forever,
    ),
  };
};
export type FileUploadService = ReturnType<typeof makeFileUploadService>;
