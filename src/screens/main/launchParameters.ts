import type { Codec } from '../../core/Codec';
import { JsonFailure } from '../../core/JsonFailure';
import { ClientNotificationId } from '../../messages/feed/UserClientNotification';
import {
  CallSessionId,
  CommunicationMessageId,
  RoomGroupId,
  TaskId,
  UserId,
  WorkspaceId,
} from '../../messages/shared/Ids';
import type { NativeEventPayloads } from '../../platform/NativeEventPayloads';
import type { Route } from '../../services/navigation/Route';
import type { SeenTask } from '../../session/feed/NotificationFeed';
import type { ChatRoomInvitationResult } from '../../ui/components/ChatNotificationItem';

/** What the phone passes to the app when the user pressed one of its notifications. The ids are unchecked strings. */
export interface LaunchParameters extends Partial<NativeEventPayloads['roomInvitationResponse']> {
  readonly userId?: string;
  readonly taskId?: string;
  readonly workspaceId?: string;
  readonly messageId?: string;
  readonly commentId?: string;
  /** Task ids by notification id. */
  readonly otherTasks?: Readonly<Record<string, string>>;
  readonly roomId?: string;
  readonly transferId?: string;
  readonly roomInvitationId?: string;
}

/** What the main screen does when it opens. */
export interface Launch {
  readonly initialRoute?: Route;
  readonly invitationResponse?: ChatRoomInvitationResult;
  readonly openNotifications: boolean;
  /** The notification about a comment that the user has already seen on the phone. */
  readonly launchComment?: SeenTask;
  /** Notifications about other tasks that the user has already seen on the phone. */
  readonly launchTasks: readonly SeenTask[];
}

const read = <A>(codec: Codec<A>, value: unknown): A | undefined => {
  const known = codec.read(value);
  return known instanceof JsonFailure ? undefined : known;
};
const pair = (taskId: unknown, notificationId: unknown): SeenTask | undefined => {
  const [task, notification] = [read(TaskId, taskId), read(ClientNotificationId, notificationId)];
  return task && notification && [task, notification];
};

const initialRoute = (given: LaunchParameters): Route | undefined => {
  const userId = read(UserId, given.userId);
  if (userId) return { __tpe: 'UserSingle', userId };
  const taskId = read(TaskId, given.taskId);
  if (taskId) {
    const workspaceId = read(WorkspaceId, given.workspaceId);
    const messageId = read(CommunicationMessageId, given.messageId);
    return { __tpe: 'TaskDetail', taskId, ...(workspaceId && { workspaceId }), ...(messageId && { messageId }) };
  }
  const roomId = read(RoomGroupId, given.roomId);
  if (roomId) return { __tpe: 'GroupSingle', roomId };
  const sessionId = read(CallSessionId, given.transferId);
  return sessionId && { __tpe: 'CallTransfer', sessionId };
};

/** Returns how the user responded to a room invitation on the phone, or undefined if they did not. */
export const invitationResponse = ({
  roomInvitationResponseId,
  roomName,
  response,
}: Partial<NativeEventPayloads['roomInvitationResponse']>): ChatRoomInvitationResult | undefined => {
  const roomId = read(RoomGroupId, roomInvitationResponseId);
  if (!roomId || typeof roomName !== 'string' || response === undefined || response === null) return undefined;
  return { roomId, roomName, accepted: String(response).toLowerCase() !== 'false' };
};

export const launchOf = (given: LaunchParameters): Launch => {
  const route = initialRoute(given);
  const answer = invitationResponse(given);
  const comment = pair(given.taskId, given.commentId);
  return {
    ...(route && { initialRoute: route }),
    ...(answer && { invitationResponse: answer }),
    openNotifications: Boolean(given.roomInvitationId),
    ...(comment && { launchComment: comment }),
    launchTasks: Object.entries(given.otherTasks ?? {}).flatMap(([notification, task]) => {
      const seen = pair(task, notification);
      return seen ? [seen] : [];
    }),
  };
};
