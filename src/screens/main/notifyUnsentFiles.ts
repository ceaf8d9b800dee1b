import { isDeepEqual } from '../../core/isDeepEqual';
import { forEachValue } from '../../core/SourceRef';
import { Effect } from '../../effect';
import { isKeptForRetry, type OutgoingUpload } from '../../services/files/OutgoingFiles';
import type { Route } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import { notifyFailure } from '../../ui/components/runOrNotify';
import { Labels } from '../../ui/labels/Labels';
import { chatRouteOf, commentRoutesOf, noticeOptionsFor } from './routeLinks';

/** The screens that lead to the task, contact or chat that a file was sent to, in the order of opening. */
const routesToFile = (file: OutgoingUpload): readonly Route[] => {
  const { taskId, commentOn, workspaceId, noteOn, room } = file;
  if (commentOn) return commentRoutesOf(commentOn, workspaceId);
  if (taskId) return [{ __tpe: 'TaskDetail', taskId, ...(workspaceId && { workspaceId }) }];
  if (noteOn) return [{ __tpe: 'ContactSingle', contactId: noteOn[1] }];
  return room ? [chatRouteOf(room)] : [];
};

/**
 * Shows a notice when an upload fails. Failed files of tasks, comments and notes stay listed, so that the user can
 * retry. Failed chat files, and files for comments on closed or deleted tasks, are removed.
 */
export const notifyUnsentFiles = (session: Session) => {
  const { state, notices, runtime } = session;
  const { outgoingFiles } = runtime;
  /**
   * Whether no notice is needed, because the open screen of the task lists the failed file. An open task form counts as
   * well, because that screen usually appears when the form closes.
   */
  const isFailureVisible = ({ taskId }: OutgoingUpload) => {
    const { navigationState, tasks } = state.now();
    const shown = navigationState.at(-1);
    const isTask = shown?.__tpe === 'TaskDetail' || shown?.__tpe === 'TaskAdd' || shown?.__tpe === 'TaskEdit';
    // The form of a new task has another id than the task.
    return isTask && (shown.taskId === taskId || tasks.forms.get(shown.taskId)?.tried?.[0]?.id === taskId);
  };
  let failedFiles: readonly OutgoingUpload[] = [];
  return forEachValue(outgoingFiles.source, (files) =>
    Effect.gen(function* () {
      const before = failedFiles;
      failedFiles = files.filter(({ progress }) => progress.__tpe === 'Failed');
      const { notSent } = Labels.notes;
      if (before.some((file) => isKeptForRetry(file) && !failedFiles.includes(file)))
        yield* notices.removeStartingWith(notSent);
      for (const file of failedFiles) {
        if (before.includes(file) || isFailureVisible(file)) continue;
        const screens = routesToFile(file);
        const filesInSamePlace = failedFiles.filter((one) => isDeepEqual(routesToFile(one), screens));
        const names = filesInSamePlace.map(({ fileName }) => fileName).join(', ');
        const options = { ...noticeOptionsFor(session, screens), title: file.about };
        yield* notifyFailure(session, `${notSent}: ${names}.`, file.progress, options);
      }
      for (const file of failedFiles) if (!isKeptForRetry(file)) yield* outgoingFiles.remove(file.id);
    }),
  );
};
