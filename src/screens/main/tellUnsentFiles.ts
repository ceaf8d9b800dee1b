import { follow } from '../../core/SourceRef';
import { same } from '../../core/same';
import { Effect } from '../../effect';
import { type OutgoingUpload, waits } from '../../services/files/OutgoingFiles';
import type { Route } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import { tellFailure } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';
import { chatIn, commentsOn, wayTo } from './wayTo';

/** The screens to open one after the other to get to the place of a file. */
const screensOf = (file: OutgoingUpload): readonly Route[] => {
  const { taskId, commentOn, workspaceId, noteOn, room } = file;
  if (commentOn) return commentsOn(commentOn, workspaceId);
  if (taskId) return [{ __tpe: 'TaskDetail', taskId, ...(workspaceId && { workspaceId }) }];
  if (noteOn) return [{ __tpe: 'ContactSingle', contactId: noteOn[1] }];
  return room ? [chatIn(room)] : [];
};

/** Shows a notice when an upload fails. Files of tasks and contacts stay there, so that the user can retry. */
export const tellUnsentFiles = (session: Session) => {
  const { state, notices, runtime } = session;
  const { outgoingFiles } = runtime;
  /** Whether the user sees the failure anyway: the task lists it, and will soon replace the form if that is open. */
  const isSeen = ({ taskId }: OutgoingUpload) => {
    const shown = state.now().navigationState.at(-1);
    const isTask = shown?.__tpe === 'TaskDetail' || shown?.__tpe === 'TaskAdd' || shown?.__tpe === 'TaskEdit';
    return isTask && shown.taskId === taskId;
  };
  let known: readonly OutgoingUpload[] = [];
  return follow(outgoingFiles.source, (files) =>
    Effect.gen(function* () {
      const before = known;
      known = files.filter(({ progress }) => progress.__tpe === 'Failed');
      const { notSent } = Labels.notes;
      if (before.some((file) => waits(file) && !known.includes(file))) yield* notices.takeBack(notSent);
      for (const file of known) {
        if (before.includes(file) || isSeen(file)) continue;
        const screens = screensOf(file);
        const together = known.filter((one) => same(screensOf(one), screens));
        const names = together.map(({ fileName }) => fileName).join(', ');
        const options = { ...wayTo(session, screens), title: file.about };
        yield* tellFailure(session, `${notSent}: ${names}.`, file.progress, options);
      }
      for (const file of known) if (!waits(file)) yield* outgoingFiles.remove(file.id);
    }),
  );
};
