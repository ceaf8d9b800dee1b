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
  /** In its task, for another try. */
  const stays = ({ taskId, progress }: OutgoingUpload) =>
    taskId && !('reason' in progress && progress.reason === 'Overtaken');
  /** The task on the screen tells it itself, and so does the one that is about to take the place of its form. */
  const isSeen = (file: OutgoingUpload) => {
    const shown = session.state.now().navigationState.at(-1);
    const isTask = shown?.__tpe === 'TaskDetail' || shown?.__tpe === 'TaskAdd' || shown?.__tpe === 'TaskEdit';
    return isTask && shown.taskId === file.taskId && stays(file);
  };
  let told: readonly OutgoingUpload[] = [];
  return follow(source, (files) =>
    Effect.gen(function* () {
      const failed = files.filter(({ progress }) => progress.__tpe === 'Failed');
      const news = failed.find((file) => !told.includes(file) && !isSeen(file));
      told = failed;
      if (news) {
        const names = failed.map(({ fileName, about }, index) =>
          about && about !== failed[index + 1]?.about ? `${fileName} (${about})` : fileName,
        );
        yield* tellFailure(session, `${Labels.notes.notSent}: ${names.join(', ')}.`, news.progress, openTask(news));
      }
      for (const file of failed) if (!stays(file)) yield* remove(file.id);
    }),
  );
};
