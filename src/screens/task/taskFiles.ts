import { changeIn } from '../../core/change';
import type { Id } from '../../core/Id';
import { Logger } from '../../core/Logger';
import { run } from '../../core/work';
import { Effect } from '../../effect';
import type { FileId, TaskId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { PickedFile } from '../../platform/PickedFile';
import { postFile } from '../../services/files/sendFile';
import type { UploadProgress } from '../../services/files/UploadProgress';
import type { Session } from '../../session/Session';
import type { TaskUpload } from '../../session/TaskState';
import * as TaskStateSyntax from '../../session/TaskStateSyntax';
import type { FileUploadProgressEvent } from '../../ui/components/FileUploadProgress';
import { orTell } from '../../ui/components/orTell';
import type { Action } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';

type Uploads = readonly TaskUpload[];

const update = ({ state }: Session, taskId: TaskId, by: (uploads: Uploads) => Uploads) =>
  state.update((held) => changeIn(held, 'tasks', (tasks) => TaskStateSyntax.changeUploads(tasks, taskId, by)));
const isWanted = ({ state }: Session, taskId: TaskId, uploadId: Id) =>
  TaskStateSyntax.uploadsOf(state.now().tasks, taskId).some(({ id }) => id === uploadId);

/** Ends when the upload is given up, or with its file. A failure is told, wherever the user is by then. */
const send = (session: Session, taskId: TaskId, { id, file, path }: TaskUpload) => {
  const { runtime, state } = session;
  const progressed = (progress: UploadProgress) =>
    update(session, taskId, (uploads) =>
      uploads.map((upload) => (upload.id === id ? { ...upload, progress } : upload)),
    );
  const transfer = postFile(runtime.httpService, {
    file,
    path,
    headers: [['Accept', '*/*']],
    onProgress: (sent, total) => {
      const percent = total > 0 ? (sent / total) * 100 : 0;
      run(progressed({ __tpe: 'Uploading', percent }), 'Failed to show the progress of a file');
    },
  });
  const givenUp = Effect.flatMap(state.source.subscribe, ({ next }) =>
    Effect.repeat(next, { until: () => !isWanted(session, taskId, id) }),
  );
  return Effect.gen(function* () {
    yield* progressed({ __tpe: 'Uploading', percent: 0 });
    const sent = Effect.raceFirst(transfer, givenUp);
    const done = yield* orTell(session, sent, Labels.notDone.fileSent, `Failed to upload file: ${file.fileName}`);
    yield* done
      ? update(session, taskId, (uploads) => uploads.filter((upload) => upload.id !== id))
      : progressed({ __tpe: 'Failed', message: '' });
  });
};

/** The files whose content the service waits for, by their place in the task. */
export type AwaitedFiles = ReadonlyMap<number, FileId>;

interface Stored extends Pick<ClientUserTask, 'id' | 'due'> {
  /** As they were sent: the service may know them by other ids now. */
  readonly files: ClientUserTask['files'];
}

/** Sends the files of a stored task. They go on when the user has left it, and end when it no longer has them. */
export const sendTaskFiles = (
  session: Session,
  { id: taskId, due, files }: Stored,
  awaited: AwaitedFiles,
  picked: ReadonlyMap<FileId, PickedFile> = new Map(),
) =>
  Effect.gen(function* () {
    const running = new Map(TaskStateSyntax.uploadsOf(session.state.now().tasks, taskId).map((one) => [one.id, one]));
    const renamed = new Set<Id>();
    const uploads = [...awaited].flatMap(([position, id]): Uploads => {
      const sentId = files[position]?.fileId;
      const file = sentId && (picked.get(sentId) ?? running.get(sentId)?.file);
      if (!file) Logger.warn(`File at position ${position} not found`);
      if (!file || running.has(id)) return [];
      renamed.add(sentId);
      const path = `/task/${taskId}/${due.due}/file/${id}`;
      const progress = { __tpe: 'Uploading', percent: 0 } as const;
      return [{ id, file, path, fileName: file.fileName, uri: file.uri, progress }];
    });
    const belongs = ({ id }: TaskUpload) => !renamed.has(id) && files.some(({ fileId }) => fileId === id);
    yield* update(session, taskId, (held) => [...held.filter(belongs), ...uploads]);
    for (const upload of uploads)
      yield* session.run(send(session, taskId, upload), 'Failed to upload a file of a task');
  });

/** Else the task would keep a file that nobody can open. */
const takeAway = (session: Session, taskId: TaskId, id: Id) =>
  Effect.gen(function* () {
    const task = yield* session.openTasks.refresh(taskId);
    if (!task) return;
    const files = task.files.filter(({ fileId }) => fileId !== id);
    const { editTask } = session.runtime.routing.task;
    const edit = Effect.flatMap(editTask(task.workspaceId, taskId, [{ __tpe: 'UpdateFiles', files }]), (awaited) =>
      sendTaskFiles(session, { ...task, files }, awaited),
    );
    yield* orTell(session, edit, Labels.notDone.task, 'Unable to take a file from a task');
  });

export const onTaskUploadEvent = (session: Session, taskId: TaskId, event: FileUploadProgressEvent): Action => {
  switch (event.__tpe) {
    case 'CancelFileUpload':
      return takeAway(session, taskId, event.uploadId);
    case 'SendFileAgain': {
      const upload = TaskStateSyntax.uploadsOf(session.state.now().tasks, taskId).find(
        ({ id }) => id === event.uploadId,
      );
      return upload ? session.run(send(session, taskId, upload), 'Failed to upload a file of a task') : Effect.void;
    }
    case 'RemoveUploadedFile':
      return Effect.void;
  }
};
