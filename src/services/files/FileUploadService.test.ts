import * as TestClock from 'effect/testing/TestClock';
import { afterEach, expect, test, vi } from 'vitest';
import { makeSourceRef, type SourceRef } from '../../core/SourceRef';
import { Effect, Fiber } from '../../effect';
import type { FileId } from '../../messages/shared/Ids';
import { awaitUpload, makeFileUploadService } from './FileUploadService';
import type { UploadProgress } from './UploadProgress';

const { runPromise } = Effect;
const file = { fileName: 'tea.txt', type: 'text/plain', uri: 'file:///tea.txt', fileSize: 3 };
const stored = { fileName: 'tea.txt', mimeType: 'text/plain', size: 3, fileId: 'a' as FileId };
const done: UploadProgress = { __tpe: 'Done', file: stored };
const failed: UploadProgress = { __tpe: 'Failed', reason: 'Unanswered', message: 'lost' };

/** Each upload goes as far as the test says. */
const setUp = () => {
  const transfers: SourceRef<UploadProgress>[] = [];
  const service = makeFileUploadService({
    upload: () =>
      Effect.sync(() => {
        const progress = makeSourceRef<UploadProgress>({ __tpe: 'Uploading', percent: 0 });
        transfers.push(progress);
        return { progress: progress.source, cancel: progress.set({ __tpe: 'Cancelled' }) };
      }),
  });
  const listed = Effect.gen(function* () {
    yield* Effect.yieldNow;
    const { next } = yield* service.uploads.subscribe;
    return (yield* next).map(({ progress }) => (progress.__tpe === 'Uploading' ? progress.percent : progress.__tpe));
  });
  return { service, transfers, listed, start: service.upload(file, { __tpe: 'ContactNote' }) };
};

afterEach(() => vi.restoreAllMocks());

test('an upload is listed with its progress until it is stored', () =>
  runPromise(
    Effect.gen(function* () {
      const { transfers, listed, start } = setUp();
      const { upload, progress } = yield* start;
      expect(upload).toMatchObject({ fileName: 'tea.txt', uri: file.uri, progress: { percent: 0 } });
      const end = yield* Effect.forkChild(awaitUpload(progress));
      yield* start;
      yield* transfers[0]!.set({ __tpe: 'Uploading', percent: 50 });
      expect(yield* listed).toEqual([50, 0]);
      yield* transfers[0]!.set(done);
      expect(yield* listed).toEqual([0]);
      expect(yield* Fiber.join(end)).toEqual(done);
    }),
  ));

test('running and failed uploads leave the list when they are cancelled', () =>
  runPromise(
    Effect.gen(function* () {
      const { service, transfers, listed, start } = setUp();
      const [first, second] = [yield* start, yield* start];
      yield* transfers[1]!.set(failed);
      expect(yield* listed).toEqual([0, 'Failed']);
      yield* service.cancelUpload(first.upload.id);
      expect(yield* awaitUpload(first.progress)).toEqual({ __tpe: 'Cancelled' });
      expect(yield* listed).toEqual(['Failed']);
      yield* service.cancelUpload(second.upload.id);
      expect(yield* listed).toEqual([]);
    }),
  ));

test('a failed upload is forgotten after an hour, a running one never', () =>
  runPromise(
    Effect.gen(function* () {
      const { service, transfers, listed, start } = setUp();
      yield* TestClock.setTime(Date.now() + 1000);
      yield* Effect.forkChild(service.pruneUploads);
      yield* Effect.all([start, start]);
      yield* transfers[0]!.set(failed);
      yield* TestClock.adjust('50 minutes');
      expect(yield* listed).toEqual(['Failed', 0]);
      yield* TestClock.adjust('15 minutes');
      expect(yield* listed).toEqual([0]);
    }).pipe(Effect.provide(TestClock.layer())),
  ));

test('whoever signs in next finds no uploads, and those that run are given up', () =>
  runPromise(
    Effect.gen(function* () {
      const { service, transfers, listed, start } = setUp();
      const [{ progress }] = [yield* start, yield* start];
      yield* transfers[1]!.set(failed);
      yield* service.reset;
      expect(yield* listed).toEqual([]);
      expect(yield* awaitUpload(progress)).toEqual({ __tpe: 'Cancelled' });
    }),
  ));
