import { array, int64, optional, record, type Type, text, tuple } from '../../core/Codec';
import type { HttpService } from '../../core/HttpService';
import { type Id, id } from '../../core/Id';
import { isDeepEqual } from '../../core/isDeepEqual';
import { getBackoffMs } from '../../core/pause';
import { isRefusal, type RequestFailure } from '../../core/RequestFailure';
import { hasServiceResponded, retryUntilFinal } from '../../core/retryUntilSettled';
import { makeSourceRef } from '../../core/SourceRef';
import { makeTakeLatest } from '../../core/takeLatest';
import { startUnscoped } from '../../core/work';
import { Effect, Semaphore } from '../../effect';
import { RoomId } from '../../messages/messaging/RoomId';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import { AddressBookId, ContactId, type FileId, type NoteId, TaskId, WorkspaceId } from '../../messages/shared/Ids';
import type { HttpRouting } from '../api/Routing';
import { renewUploadPath } from './makeUploadTarget';
import { sendFile } from './sendFile';
import type { UploadProgress } from './UploadProgress';

export const pickedFile = record('PickedFile', { fileName: text, type: text, uri: text, fileSize: int64 });

/** A picked file that is uploaded to a task, a task's comments, a contact's notes or a chat. */
export const OutgoingFile = record('OutgoingFile', {
  ...pickedFile.fields,
  /** For a task's file, its id in the task. For a comment or note, the id by which the server recognises duplicates. */
  id,
  path: text,
  headers: optional(array(tuple(text, text))),
  taskId: optional(TaskId),
  /** The task that gets the file as a comment. */
  commentOn: optional(TaskId),
  /** The workspace of the task in `taskId` or `commentOn`. */
  workspaceId: optional(WorkspaceId),
  room: optional(RoomId),
  /** The contact that gets the file as a note. */
  noteOn: optional(tuple(AddressBookId, ContactId)),
  /** The name of the task, chat or contact that the file belongs to. */
  about: text,
});
export type OutgoingFile = Type<typeof OutgoingFile>;

export interface OutgoingUpload extends OutgoingFile {
  readonly progress: UploadProgress;
}

/** How many of the latest comments are searched to find out whether a file's comment was created. */
const maxSearchedComments = 10;

/** Longest pause between two attempts to upload a file, in milliseconds. */
const maxPauseMs = 300_000;

/** Whether the task or contact keeps listing the file until its upload succeeds, even after a failure. */
const isListedUntilUploaded = ({ taskId, noteOn }: OutgoingFile) => taskId !== undefined || noteOn !== undefined;

/** Whether the user can retry a failed upload. Chat files and comments on closed or deleted tasks are discarded. */
export const isKeptForRetry = (file: OutgoingUpload) =>
  isListedUntilUploaded(file) ||
  (file.commentOn !== undefined && file.progress.__tpe === 'Failed' && file.progress.reason !== 'Overtaken');

/**
 * Whether an upload failed although the app was online and the user signed in. Otherwise the upload is retried more
 * often, because the connection may return at any moment.
 */
const failedWhileConnected = ({ reason }: RequestFailure) => reason !== 'NotArrived' && reason !== 'SignedOut';

/** Uploads files to tasks, contacts and chats. Not bound to the session, so uploads survive going offline. */
export const makeOutgoingFiles = (
  http: Pick<HttpService, 'token'>,
  { task, addressBook }: Pick<HttpRouting, 'task' | 'addressBook'>,
  saveDrafts = Effect.void,
) => {
  const files = makeSourceRef<readonly OutgoingUpload[]>([]);
  const latest = makeTakeLatest<Id>();
  /** Two files are uploaded at a time. Android sends only five requests to a server at once, and browsers only six. */
  const uploadLock = Semaphore.makeUnsafe(2);
  const { now, source } = files;

  const removeFromList = (fileId: Id) => files.update((uploads) => uploads.filter((one) => one.id !== fileId));
  const uploadAndPublish = (file: OutgoingFile) => {
    const { id: fileId, taskId, commentOn, workspaceId, noteOn } = file;
    const setProgress = (progress: UploadProgress) =>
      files.update((uploads) => uploads.map((one) => (one.id === fileId ? { ...one, progress } : one)));
    // A server error ends only uploads to tasks and contacts, where the user sees the failure and can retry. Other
    // uploads go on until they succeed or are rejected.
    const isFinalFailure = (failure: RequestFailure) =>
      hasServiceResponded(failure) && (isListedUntilUploaded(file) || isRefusal(failure));
    /** Each attempt sends the whole file again, so the pauses between them grow. */
    const upload = (failures = 0): Effect.Effect<ClientFileContent, RequestFailure> => {
      const showPercent = (percent: number) =>
        setProgress({ __tpe: 'Uploading', percent, ...(failures > 1 && { isStuck: true }) });
      const sendOnce = Effect.flatMap(renewUploadPath(file.path), (path) =>
        sendFile(http, {
          ...file,
          file,
          path,
          showProgress: showPercent,
          ...(taskId && { fileId: fileId as FileId }),
        }),
      );
      const sendInTurn = uploadLock.withPermit(sendOnce);
      return Effect.catch(retryUntilFinal(sendInTurn, 'Unable to send a file', failedWhileConnected), (failure) =>
        isFinalFailure(failure)
          ? Effect.fail(failure)
          : Effect.andThen(showPercent(0), Effect.delay(upload(failures + 1), getBackoffMs(failures, maxPauseMs))),
      );
    };
    /** Creates the comment or note for an uploaded file. The service ignores duplicates, so retries are safe. */
    const createCommentOrNote = (fileContent: ClientFileContent): Effect.Effect<unknown, RequestFailure> => {
      if (commentOn) {
        const content = { __tpe: 'ClientFileContent', ...fileContent } as const;
        // File comments are sent without the workspace, unlike text comments and the request for the history.
        const comment = task.addComment(undefined, commentOn, [content, fileId]);
        const commentExists = Effect.map(
          task.commentHistory(workspaceId, commentOn, undefined, maxSearchedComments),
          (page) => page.some((one) => isDeepEqual(one.content, content)),
        );
        return Effect.catch(
          retryUntilFinal(comment, 'Unable to create the comment for a file', isFinalFailure),
          (refusal) =>
            Effect.filterOrFail(
              retryUntilFinal(commentExists, 'Unable to check whether the comment for a file exists'),
              (found) => found, // if the comment exists, only a retry was rejected
              () => refusal,
            ),
        );
      }
      if (!noteOn) return Effect.void;
      const [abId, contactId] = noteOn;
      const note = addressBook.createFileNote(contactId, abId, fileId as Id as NoteId, { fileContent });
      return retryUntilFinal(note, 'Unable to create the note for a file', isFinalFailure);
    };
    const work = Effect.gen(function* () {
      yield* saveDrafts; // the app may be closed before the upload ends
      const content = yield* upload();
      yield* createCommentOrNote(content);
      return yield* isListedUntilUploaded(file)
        ? removeFromList(fileId)
        : setProgress({ __tpe: 'Done', file: content });
    });
    return Effect.catch(work, (failure) => setProgress({ __tpe: 'Failed', ...failure }));
  };
  const send = (file: OutgoingFile) =>
    Effect.andThen(
      files.update((uploads) => [
        ...uploads.filter((one) => one.id !== file.id),
        { ...file, progress: { __tpe: 'Uploading', percent: 0 } },
      ]),
      startUnscoped(latest(file.id, uploadAndPublish(file)), 'Failed to send a file'),
    );
  const retryUpload = (fileId: Id) =>
    Effect.suspend(() => {
      const file = now().find(({ id }) => id === fileId);
      return file ? send(file) : Effect.void;
    });
  /** Cancels an upload and removes it from the list. The caller has to remove a task's file from the task as well. */
  const remove = (fileId: Id) =>
    Effect.suspend(() =>
      now().some((one) => one.id === fileId)
        ? Effect.andThen(removeFromList(fileId), latest(fileId, Effect.void))
        : Effect.void,
    );

  return {
    /** Uploads that are running or have failed. Comments and chat files stay listed until `remove` is called. */
    now,
    source,
    send,
    retryUpload,
    remove,
    /** Cancels all uploads when the user logs out or a different user signs in. */
    reset: Effect.suspend(() => Effect.forEach(now(), (one) => remove(one.id), { discard: true })),
  };
};
export type OutgoingFiles = ReturnType<typeof makeOutgoingFiles>;
