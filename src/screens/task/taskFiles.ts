import { Logger } from '../../core/Logger';
import { isRefusal } from '../../core/RequestFailure';
import { Effect } from '../../effect';
import type { FileId, TaskId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { getIdNow } from '../../platform/IdSource';
import type { PickedFile } from '../../platform/PickedFile';
import { pickDocument } from '../../services/files/pickFile';
import { toFileContent } from '../../services/files/sendFile';
import type { Session } from '../../session/Session';
import type { FileUploadProgressEvent } from '../../ui/components/files/FileUploadProgress';
import { runOrNotify } from '../../ui/components/runOrNotify';
import type { Action } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';

/** The ids of the files that the server expects to be uploaded, keyed by their position in the task's file list. */
export type ExpectedUploads = ReadonlyMap<number, FileId>;

/**
 * Uploads the files that the server expects, even after the user has left the task. Cancels uploads that the task no
 * longer lists. `task.files` must be the list that the app sent, because the server's list may have other ids.
 */
export const uploadTaskFiles = (
  { runtime: { outgoingFiles } }: Session,
  task: ClientUserTask,
  expected: ExpectedUploads,
  picked: ReadonlyMap<FileId, PickedFile> = new Map(),
) =>
  Effect.gen(function* () {
    const { id: taskId, workspaceId, due, files } = task;
    const currentUploads = new Map(
      outgoingFiles.now().flatMap((one) => (one.taskId === taskId ? [[one.id as FileId, one]] : [])),
    );
    const listedIds = new Set(files.map(({ fileId }, position) => expected.get(position) ?? fileId));
    for (const [position, id] of expected) {
      const sentId = files[position]?.fileId;
      const file = sentId && (picked.get(sentId) ?? currentUploads.get(sentId));
      if (!file) Logger.warn(`File at position ${position} not found`);
      if (!file || currentUploads.has(id)) continue;
      const path = `/task/${taskId}/${due.due}/file/${id}`;
      const where = { taskId, ...(workspaceId && { workspaceId }) };
      yield* outgoingFiles.send({ ...file, id, path, ...where, about: Labels.taskTitle(task) });
    }
    for (const id of currentUploads.keys()) if (!listedIds.has(id)) yield* outgoingFiles.remove(id);
  });

/**
 * Replaces a file that was not uploaded, or removes it. Otherwise the task would list a file that nobody can open. If
 * the service refuses to remove the file, for example because the task is closed, at least cancels its upload.
 */
const replaceOrRemoveFile = (session: Session, taskId: TaskId, id: FileId, picked?: PickedFile) => {
  const { outgoingFiles, routing } = session.runtime;
  const edit = Effect.gen(function* () {
    const task = yield* session.openTasks.refresh(taskId);
    if (!task) return yield* Effect.fail(session.state.now().tasks.details.get(taskId)?.failure);
    const newId = (yield* getIdNow) as FileId;
    const others = task.files.filter(({ fileId }) => fileId !== id);
    const files = picked ? [...others, toFileContent(picked, newId)] : others;
    const expectedUploads = yield* routing.task.editTask(task.workspaceId, taskId, [{ __tpe: 'UpdateFiles', files }]);
    yield* uploadTaskFiles(session, { ...task, files }, expectedUploads, new Map(picked && [[newId, picked]]));
  });
  const removeOrCancel = Effect.tapError(edit, (failure) =>
    failure && isRefusal(failure) ? outgoingFiles.remove(id) : Effect.void,
  );
  const work = picked ? edit : removeOrCancel;
  return runOrNotify(session, work, Labels.notDone.task, 'Unable to change the files of a task');
};

export const onTaskUploadEvent = (session: Session, taskId: TaskId, event: FileUploadProgressEvent): Action => {
  const { outgoingFiles } = session.runtime;
  switch (event.__tpe) {
    case 'CancelFileUpload':
      return replaceOrRemoveFile(session, taskId, event.uploadId as FileId);
    case 'SendFileAgain': {
      const upload = outgoingFiles.now().find(({ id }) => id === event.uploadId);
      if (!upload) return Effect.void;
      const reason = upload.progress.__tpe === 'Failed' ? upload.progress.reason : undefined;
      // The server no longer expects this upload, so the file is added to the task again.
      if (reason === 'Overtaken') return replaceOrRemoveFile(session, taskId, event.uploadId as FileId, upload);
      if (reason !== 'FileGone') return outgoingFiles.send(upload);
      const pick = Effect.flatMap(pickDocument, (file) =>
        file ? replaceOrRemoveFile(session, taskId, event.uploadId as FileId, file) : Effect.void,
      );
      return runOrNotify(session, pick, Labels.notDone.fileAdded, 'Unable to add a file');
    }
    case 'RemoveUploadedFile':
      return Effect.void;
  }
};
