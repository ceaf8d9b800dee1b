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
import type { NativeEvent, NativeEventPayloads } from '../../platform/NativeEventPayloads';
import type { Route } from '../../services/navigation/Route';
import type { SeenTask } from '../../session/feed/NotificationFeed';
import type { ChatRoomInvitationResult } from '../../ui/components/notification/ChatNotificationItem';

/** What the phone passes to the app when the user presses a phone notification. The ids are unchecked strings. */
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

/** What the main screen does after the user has pressed a phone notification, even if the app was not running. */
export interface LaunchActions {
  readonly initialRoute?: Route;
  readonly invitationResponse?: ChatRoomInvitationResult;
  readonly openNotifications: boolean;
  /** A phone notification about a new comment. The app marks it as seen, because the user has seen it on the phone. */
  readonly launchComment?: SeenTask;
  /** Other phone notifications about tasks. The app marks them as seen, because the user has seen them on the phone. */
  readonly launchTasks: readonly SeenTask[];
}

const readOptional = <A>(codec: Codec<A>, value: unknown): A | undefined => {
  const known = codec.read(value);
  return known instanceof JsonFailure ? undefined : known;
};
const toSeenTask = (taskId: unknown, notificationId: unknown): SeenTask | undefined => {
  const [task, notification] = [readOptional(TaskId, taskId), readOptional(ClientNotificationId, notificationId)];
  return task && notification && [task, notification];
};

const initialRoute = (given: LaunchParameters): Route | undefined => {
  const userId = readOptional(UserId, given.userId);
  if (userId) return { __tpe: 'UserSingle', userId };
  const taskId = readOptional(TaskId, given.taskId);
  if (taskId) {
    const workspaceId = readOptional(WorkspaceId, given.workspaceId);
    const messageId = readOptional(CommunicationMessageId, given.messageId);
    return { __tpe: 'TaskDetail', taskId, ...(workspaceId && { workspaceId }), ...(messageId && { messageId }) };
  }
  const roomId = readOptional(RoomGroupId, given.roomId);
  if (roomId) return { __tpe: 'GroupSingle', roomId };
  const sessionId = readOptional(CallSessionId, given.transferId);
  return sessionId && { __tpe: 'CallTransfer', sessionId };
};

/** Returns the user's response to a room invitation in a phone notification, or undefined if there is none. */
export const invitationResponse = ({
  roomInvitationResponseId,
  roomName,
  response,
}: Partial<NativeEventPayloads['roomInvitationResponse']>): ChatRoomInvitationResult | undefined => {
  const roomId = readOptional(RoomGroupId, roomInvitationResponseId);
  if (!roomId || typeof roomName !== 'string' || response === undefined || response === null) return undefined;
  return { roomId, roomName, accepted: String(response).toLowerCase() !== 'false' };
};

/** Native code may pass null if there are no parameters. */
export const parseLaunchParameters = (given: LaunchParameters | null): LaunchActions => {
  const parameters = given ?? {};
  const route = initialRoute(parameters);
  const answer = invitationResponse(parameters);
  const comment = toSeenTask(parameters.taskId, parameters.commentId);
  return {
    ...(route && { initialRoute: route }),
    ...(answer && { invitationResponse: answer }),
    openNotifications: Boolean(parameters.roomInvitationId),
    ...(comment && { launchComment: comment }),
    launchTasks: Object.entries(parameters.otherTasks ?? {}).flatMap(([notification, task]) => {
      const seen = toSeenTask(task, notification);
      return seen ? [seen] : [];
    }),
  };
};

/** The native events that report a pressed phone notification if the app is already running. */
export const notificationEvents = [
  'user',
  'task',
  'transfer',
  'room',
  'roomInvitation',
  'roomInvitationResponse',
] as const satisfies readonly NativeEvent[];
type NotificationEvent = (typeof notificationEvents)[number];

/** An invitation opens the notifications. The payloads of all other events have the format of the launch parameters. */
export const parseNotificationEvent = (event: NotificationEvent, payload: unknown): LaunchActions =>
  event === 'roomInvitation'
    ? { openNotifications: true, launchTasks: [] }
    : parseLaunchParameters(payload as LaunchParameters | null);
