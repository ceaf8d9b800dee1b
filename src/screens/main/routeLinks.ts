import { Effect } from '../../effect';
import type { RoomId } from '../../messages/messaging/RoomId';
import * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import type { TaskId, WorkspaceId } from '../../messages/shared/Ids';
import type { NoticeOptions } from '../../services/NoticeService';
import { matchesRoute, type Route } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import { titleOf } from './titleOf';

/** Whether the last of `screens` is the topmost screen. */
export const isOnTop = ({ state }: Session, screens: readonly Route[]) => {
  const [target, shown] = [screens.at(-1), state.now().navigationState.at(-1)];
  return target !== undefined && shown !== undefined && matchesRoute(target)(shown);
};
/**
 * Returns the options for a notice that opens `screens` when pressed. The notice disappears when the user reaches the
 * last of these screens. Returns undefined if the user is already there.
 */
export const noticeOptionsFor = (session: Session, screens: readonly Route[]): NoticeOptions | undefined => {
  const target = screens.at(-1);
  return target && !isOnTop(session, screens)
    ? {
        title: titleOf(session, target),
        open: Effect.forEach(screens, session.runtime.navigator.push),
        targetScreen: target,
      }
    : undefined;
};

export const chatRouteOf = (room: RoomId): Route =>
  RoomIdSyntax.isPrivate(room) ? { __tpe: 'UserSingle', userId: room.to } : { __tpe: 'GroupSingle', roomId: room.room };

export const commentRoutesOf = (taskId: TaskId, workspaceId?: WorkspaceId): readonly Route[] => [
  { __tpe: 'TaskDetail', taskId, ...(workspaceId && { workspaceId }) },
  { __tpe: 'TaskComments', taskId },
];
