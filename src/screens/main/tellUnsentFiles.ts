import { follow } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { OutgoingUpload } from '../../services/files/OutgoingFiles';
import type { Session } from '../../session/Session';
import { tellFailure } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';

/** Tells which files could not be sent, wherever the user is by then. Those of a task wait there for another try. */
export const tellUnsentFiles = (session: Session) => {
  const { navigator, outgoingFiles } = session.runtime;
  const { source, remove } = outgoingFiles;
  const openTask = ({ taskId, commentOn = taskId, workspaceId }: OutgoingUpload) =>
    commentOn && navigator.push({ __tpe: 'TaskDetail', taskId: commentOn, ...(workspaceId && { workspaceId }) });
  let told: readonly OutgoingUpload[] = [];
  return follow(source, (files) =>
    Effect.gen(function* () {
      const failed = files.filter(({ progress }) => progress.__tpe === 'Failed');
      const news = failed.find((file) => !told.includes(file));
      told = failed;
      if (!news) return;
      const names = failed.map(({ fileName, about }, index) =>
        about && about !== failed[index + 1]?.about ? `${fileName} (${about})` : fileName,
      );
      yield* tellFailure(session, `${Labels.notes.notSent}: ${names.join(', ')}.`, news.progress, openTask(news));
      for (const { id, taskId, progress } of failed) {
        const isWanted = taskId && !('reason' in progress && progress.reason === 'Overtaken');
        if (!isWanted) yield* remove(id);
      }
    }),
  );
};
