import { array, int64, optional, record, type Type, text, tuple } from '../../core/Codec';
import type { HttpService } from '../../core/HttpService';
import { type Id, id } from '../../core/Id';
import { Logger } from '../../core/Logger';
import { makeLatestOnly } from '../../core/latestOnly';
import { isRefusal } from '../../core/RequestFailure';
import { makeSourceRef } from '../../core/SourceRef';
import { startForGood } from '../../core/work';
import { Effect, Result } from '../../effect';
import { RoomId } from '../../messages/messaging/RoomId';
import { type FileId, TaskId, WorkspaceId } from '../../messages/shared/Ids';
import type { TaskRouting } from '../api/TaskRouting';
import { sendFile } from './sendFile';
import type { FinishedUpload, UploadProgress } from './UploadProgress';

export const PickedFile = record('PickedFile', { fileName: text, type: text, uri: text, fileSize: int64 });

/** A picked file that belongs to a stored task, among its comments, or into a chat. */
export const OutgoingFile = record('OutgoingFile', {
  ...PickedFile.fields,
  /** Of a task's file, its id there. A comment is written under it. */
  id,
  path: text,
  headers: optional(array(tuple(text, text))),
  taskId: optional(TaskId),
  /** The task that it is a comment on. */
  commentOn: optional(TaskId),
  /** Where the one or the other task is to be found. */
  workspaceId: optional(WorkspaceId),
  room: optional(RoomId),
  /** The name of the task or of the chat. */
  about: text,
});
export type OutgoingFile = Type<typeof OutgoingFile>;

export interface OutgoingUpload extends OutgoingFile {
  readonly progress: UploadProgress;
}

/** Silence, or that the user has gone offline, says nothing against the file. */
const isBrokenOff = ({ progress }: OutgoingUpload) =>
  progress.__tpe === 'Failed' && (progress.reason === 'SignedOut' || !isRefusal(progress));

const pause = '5 seconds';

/** The files on their way to tasks and chats. They go on while their user is offline. */
export const makeOutgoingFiles = (
  http: Pick<HttpService, 'token'>,
  { addComment }: Pick<TaskRouting, 'addComment'>,
) => {
  const files = makeSourceRef<readonly OutgoingUpload[]>([]);
  const latest = makeLatestOnly<Id>();
  const { now, source } = files;

  const forget = (gone: Id) => files.update((held) => held.filter((one) => one.id !== gone));
  /** Without an answer it may have arrived, so it is sent until there is one: under the same id it arrives only once. */
  const comment = (taskId: TaskId, commentId: Id, end: FinishedUpload): Effect.Effect<FinishedUpload> =>
    Effect.gen(function* () {
      if (end.__tpe !== 'Done') return end;
      const content = { __tpe: 'ClientFileContent', ...end.file } as const;
      // Unlike a text, without the workspace.
      const answer = yield* Effect.result(addComment(undefined, taskId, [content, commentId]));
      if (Result.isSuccess(answer)) return end;
      if (answer.failure.reason === 'Unanswered') {
        return yield* Effect.andThen(Effect.sleep(pause), comment(taskId, commentId, end));
      }
      Logger.error(`Failed to write a comment: ${content.fileName}`, answer.failure.message);
      return { __tpe: 'Failed', ...answer.failure };
    });
  const transfer = (file: OutgoingFile) => {
    const { id: fileId, taskId, commentOn } = file;
    const show = (progress: UploadProgress) =>
      files.update((held) => held.map((one) => (one.id === fileId ? { ...one, progress } : one)));
    const sent = sendFile(http, { ...file, file, show, ...(taskId && { fileId: fileId as FileId }) });
    const written = commentOn ? Effect.flatMap(sent, (end) => comment(commentOn, fileId, end)) : sent;
    return Effect.flatMap(written, (end) => (end.__tpe === 'Done' && taskId ? forget(fileId) : show(end)));
  };
  /** Also sends again what could not be sent. */
  const send = (file: OutgoingFile) =>
    Effect.andThen(
      files.update((held) => [
        ...held.filter((one) => one.id !== file.id),
        { ...file, progress: { __tpe: 'Uploading', percent: 0 } },
      ]),
      startForGood(latest(file.id, transfer(file)), 'Failed to send a file'),
    );
  /** A file of a task is to be taken out of the task too. */
  const remove = (gone: Id) =>
    Effect.suspend(() =>
      now().some((one) => one.id === gone) ? Effect.andThen(forget(gone), latest(gone, Effect.void)) : Effect.void,
    );

  return {
    /** A file of a task is listed until it is there, a picture until it is taken over into its chat. */
    now,
    source,
    send,
    remove,
    /** For a new connection. */
    resume: Effect.suspend(() => Effect.forEach(now().filter(isBrokenOff), send, { discard: true })),
    /** For the moment at which somebody else signs in. */
    reset: Effect.suspend(() => Effect.forEach(now(), (one) => remove(one.id), { discard: true })),
  };
};
export type OutgoingFiles = ReturnType<typeof makeOutgoingFiles>;
