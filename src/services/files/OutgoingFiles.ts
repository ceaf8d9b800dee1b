import { int64, optional, record, type Type, text } from '../../core/Codec';
import type { HttpService } from '../../core/HttpService';
import { type Id, id } from '../../core/Id';
import { makeLatestOnly } from '../../core/latestOnly';
import { isRefusal } from '../../core/RequestFailure';
import { makeSourceRef } from '../../core/SourceRef';
import { startForGood } from '../../core/work';
import { Effect } from '../../effect';
import { RoomId } from '../../messages/messaging/RoomId';
import { type FileId, TaskId } from '../../messages/shared/Ids';
import { sendFile } from './sendFile';
import type { UploadProgress } from './UploadProgress';

export const PickedFile = record('PickedFile', { fileName: text, type: text, uri: text, fileSize: int64 });

/** A picked file that belongs to a stored task, or into a chat. */
export const OutgoingFile = record('OutgoingFile', {
  ...PickedFile.fields,
  /** Of a task's file, its id there. */
  id,
  path: text,
  taskId: optional(TaskId),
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

/** The files on their way to tasks and chats. They go on while their user is offline. */
export const makeOutgoingFiles = (http: Pick<HttpService, 'token'>) => {
  const files = makeSourceRef<readonly OutgoingUpload[]>([]);
  const latest = makeLatestOnly<Id>();
  const { now, source } = files;

  const forget = (gone: Id) => files.update((held) => held.filter((one) => one.id !== gone));
  const transfer = (file: OutgoingFile) => {
    const { id: fileId, path, taskId } = file;
    const show = (progress: UploadProgress) =>
      files.update((held) => held.map((one) => (one.id === fileId ? { ...one, progress } : one)));
    const sent = sendFile(http, { file, path, show, ...(taskId && { fileId: fileId as FileId }) });
    return Effect.flatMap(sent, (end) => (end.__tpe === 'Done' && taskId ? forget(fileId) : show(end)));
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
  const remove = (gone: Id) => Effect.andThen(forget(gone), latest(gone, Effect.void));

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
