import { follow } from '../../core/SourceRef';
import { Clock, Effect } from '../../effect';
import { type OutgoingUpload, waits } from '../../services/files/OutgoingFiles';
import type { Route } from '../../services/navigation/Route';
import { shownFor } from '../../services/shownFor';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { tellFailure } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';
import { commentsOn, wayTo } from './wayTo';

/** The screens that lead to where a file belongs. */
const screensOf = (state: MainScreenState, file: OutgoingUpload): readonly Route[] => {
  const { taskId, commentOn, workspaceId, noteOn } = file;
  if (commentOn) return commentsOn(state, commentOn, workspaceId);
  if (taskId) return [{ __tpe: 'TaskDetail', taskId, ...(workspaceId && { workspaceId }) }];
  return noteOn ? [{ __tpe: 'ContactSingle', contactId: noteOn[1] }] : [];
};

/** Tells which files were refused, wherever the user is by then. Those of tasks and contacts wait there for another try. */
export const tellUnsentFiles = (session: Session) => {
  const { state, notices, runtime } = session;
  const { outgoingFiles } = runtime;
  /** The task on the screen tells it itself, and so does the one that is about to take the place of its form. */
  const isSeen = ({ taskId }: OutgoingUpload) => {
    const shown = state.now().navigationState.at(-1);
    const isTask = shown?.__tpe === 'TaskDetail' || shown?.__tpe === 'TaskAdd' || shown?.__tpe === 'TaskEdit';
    return isTask && shown.taskId === taskId;
  };
  let known: readonly OutgoingUpload[] = [];
  /** Those that the notice names, until it goes. */
  let named: readonly OutgoingUpload[] = [];
  let namedUntil = 0;
  return follow(outgoingFiles.source, (files) =>
    Effect.gen(function* () {
      const failed = files.filter(({ progress }) => progress.__tpe === 'Failed');
      const news = failed.filter((file) => !known.includes(file) && !isSeen(file));
      known = failed;
      if (named.some((file) => waits(file) && !failed.includes(file))) yield* notices.takeBack(Labels.notes.notSent);
      const [first] = news;
      if (first) {
        const now = yield* Clock.currentTimeMillis;
        named = now < namedUntil ? [...named, ...news] : news;
        namedUntil = now + shownFor;
        const names = named.map(({ fileName, about }, index) =>
          about && about !== named[index + 1]?.about ? `${fileName} (${about})` : fileName,
        );
        const way = wayTo(session, screensOf(state.now(), first));
        const options = waits(first) ? way : { open: way?.open };
        yield* tellFailure({ notices }, `${Labels.notes.notSent}: ${names.join(', ')}.`, first.progress, options);
      }
      for (const file of failed) if (!waits(file)) yield* outgoingFiles.remove(file.id);
    }),
  );
};
