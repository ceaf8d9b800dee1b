import { array, int64, optional, record, type Type, text, tuple } from '../../core/Codec';
import type { HttpService } from '../../core/HttpService';
import { type Id, id } from '../../core/Id';
import { makeLatestOnly } from '../../core/latestOnly';
import { pauseAfter } from '../../core/pause';
import { isRefusal, type RequestFailure } from '../../core/RequestFailure';
import { makeSourceRef } from '../../core/SourceRef';
import { same } from '../../core/same';
import { insist, isAnswered } from '../../core/untilAnswered';
import { startForGood } from '../../core/work';
import { Effect } from '../../effect';
import { RoomId } from '../../messages/messaging/RoomId';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import { AddressBookId, ContactId, type FileId, type NoteId, TaskId, WorkspaceId } from '../../messages/shared/Ids';
import type { HttpRouting } from '../api/Routing';
import { sendFile } from './sendFile';
import type { UploadProgress } from './UploadProgress';

export const pickedFile = record('PickedFile', { fileName: text, type: text, uri: text, fileSize: int64 });

/** A picked file that belongs to a stored task, among its comments, on a contact, or into a chat. */
export const OutgoingFile = record('OutgoingFile', {
  ...pickedFile.fields,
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
  /** The contact on which it will be a note. */
  noteOn: optional(tuple(AddressBookId, ContactId)),
  /** The name of the task, chat or contact. */
  about: text,
});
export type OutgoingFile = Type<typeof OutgoingFile>;

export interface OutgoingUpload extends OutgoingFile {
  readonly progress: UploadProgress;
}

/** How many comments are looked through for one that was sent. */
const newest = 20;

/** In milliseconds. */
const fiveMinutes = 300_000;

/** Whether it is listed where it belongs until it is there, whatever becomes of it. */
const hasPlace = ({ taskId, noteOn }: OutgoingFile) => taskId !== undefined || noteOn !== undefined;

/** Whether it waits for another try after it was refused: not for what is gone. */
export const waits = (file: OutgoingUpload) =>
  hasPlace(file) ||
  (file.commentOn !== undefined && file.progress.__tpe === 'Failed' && file.progress.reason !== 'Overtaken');

/** Else it was a silence, which may end at any moment. */
const hasGone = ({ reason }: RequestFailure) => reason !== 'NotArrived' && reason !== 'SignedOut';

/** The files on their way to tasks, contacts and chats. They go on while their user is offline. */
export const makeOutgoingFiles = (
  http: Pick<HttpService, 'token'>,
  { task, addressBook }: Pick<HttpRouting, 'task' | 'addressBook'>,
) => {
  const files = makeSourceRef<readonly OutgoingUpload[]>([]);
  const latest = makeLatestOnly<Id>();
  const { now, source } = files;

  const forget = (gone: Id) => files.update((uploads) => uploads.filter((one) => one.id !== gone));
  const transfer = (file: OutgoingFile) => {
    const { id: fileId, taskId, commentOn, workspaceId, noteOn } = file;
    const show = (progress: UploadProgress) =>
      files.update((uploads) => uploads.map((one) => (one.id === fileId ? { ...one, progress } : one)));
    // For others, only a refusal: nobody should have to try again.
    const isAnswer = (failure: RequestFailure) => isAnswered(failure) && (hasPlace(file) || isRefusal(failure));
    /** What had gone is sent from its beginning again, so it is tried ever more rarely. */
    const upload = (failures = 0): Effect.Effect<ClientFileContent, RequestFailure> => {
      const showSent = (percent: number) =>
        show({ __tpe: 'Uploading', percent, ...(failures > 1 && { isStuck: true }) });
      const sent = sendFile(http, { ...file, file, show: showSent, ...(taskId && { fileId: fileId as FileId }) });
      return Effect.catch(insist(sent, 'Unable to send a file', hasGone), (failure) =>
        isAnswer(failure)
          ? Effect.fail(failure)
          : Effect.andThen(showSent(0), Effect.delay(upload(failures + 1), pauseAfter(failures, fiveMinutes))),
      );
    };
    /** What it becomes once the service has it: only once, however often that is asked for under its id. */
    const publish = (fileContent: ClientFileContent): Effect.Effect<unknown, RequestFailure> => {
      if (commentOn) {
        const content = { __tpe: 'ClientFileContent', ...fileContent } as const;
        // Unlike a text, and unlike all that is asked about it, without the workspace.
        const comment = task.addComment(undefined, commentOn, [content, fileId]);
        const isThere = Effect.map(task.commentHistory(workspaceId, commentOn, undefined, newest), (page) =>
          page.some((one) => same(one.content, content)),
        );
        return Effect.catch(insist(comment, 'Unable to make a comment of a file', isAnswer), (refusal) =>
          Effect.filterOrFail(
            insist(isThere, 'Unable to look for a file'),
            (found) => found, // a refusal may be that of a repeat
            () => refusal,
          ),
        );
      }
      if (!noteOn) return Effect.void;
      const [abId, contactId] = noteOn;
      const note = addressBook.createFileNote(contactId, abId, fileId as Id as NoteId, { fileContent });
      return insist(note, 'Unable to make a note of a file', isAnswer);
    };
    const sent = Effect.gen(function* () {
      const content = yield* upload();
      yield* publish(content);
      return yield* hasPlace(file) ? forget(fileId) : show({ __tpe: 'Done', file: content });
    });
    return Effect.catch(sent, (failure) => show({ __tpe: 'Failed', ...failure }));
  };
  const send = (file: OutgoingFile) =>
    Effect.andThen(
      files.update((uploads) => [
        ...uploads.filter((one) => one.id !== file.id),
        { ...file, progress: { __tpe: 'Uploading', percent: 0 } },
      ]),
      startForGood(latest(file.id, transfer(file)), 'Failed to send a file'),
    );
  const sendAgain = (failed: Id) =>
    Effect.suspend(() => {
      const file = now().find(({ id }) => id === failed);
      return file ? send(file) : Effect.void;
    });
  /** A file of a task is to be taken out of the task too. */
  const remove = (gone: Id) =>
    Effect.suspend(() =>
      now().some((one) => one.id === gone) ? Effect.andThen(forget(gone), latest(gone, Effect.void)) : Effect.void,
    );

  return {
    /** A file of a task or contact is listed until it is there, another one until it is taken over. */
    now,
    source,
    send,
    /** For one that could not be sent. */
    sendAgain,
    remove,
    /** For the moment at which somebody else signs in. */
    reset: Effect.suspend(() => Effect.forEach(now(), (one) => remove(one.id), { discard: true })),
  };
};
export type OutgoingFiles = ReturnType<typeof makeOutgoingFiles>;
