import { Effect } from '../../effect';
import type { RoomId } from '../../messages/messaging/RoomId';
import * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import type { TaskId, WorkspaceId } from '../../messages/shared/Ids';
import type { NoticeOptions } from '../../services/Notices';
import { type Route, sameAs } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import { titleOf } from './titleOf';

/** Whether the last of `screens` is the topmost screen. */
export const isShown = ({ state }: Session, screens: readonly Route[]) => {
  const [place, shown] = [screens.at(-1), state.now().navigationState.at(-1)];
  return place !== undefined && shown !== undefined && sameAs(place)(shown);
};
/**
 * Returns the options of a notice that opens `screens` when pressed, and closes once the user has reached the last one.
 * Returns undefined if that screen is already on top.
 */
export const wayTo = (session: Session, screens: readonly Route[]): NoticeOptions | undefined => {
  const until = screens.at(-1);
  return until && !isShown(session, screens)
    ? { title: titleOf(session, until), open: Effect.forEach(screens, session.runtime.navigator.push), until }
    : undefined;
};

export const chatIn = (room: RoomId): Route =>
  RoomIdSyntax.isPrivate(room) ? { __tpe: 'UserSingle', userId: room.to } : { __tpe: 'GroupSingle', roomId: room.room };

export const commentsOn = (taskId: TaskId, workspaceId?: WorkspaceId): readonly Route[] => [
  { __tpe: 'TaskDetail', taskId, ...(workspaceId && { workspaceId }) },
  { __tpe: 'TaskComments', taskId },
];
