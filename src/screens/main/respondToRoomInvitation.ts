import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import type { Session } from '../../session/Session';
import type { ChatRoomInvitationResult } from '../../ui/components/notification/ChatNotificationItem';
import { runOrNotify } from '../../ui/components/runOrNotify';
import { Labels } from '../../ui/labels/Labels';

/** Accepts or declines a room invitation. After a failure, the invitation stays, unless the room no longer exists. */
export const respondToRoomInvitation = (session: Session, response: ChatRoomInvitationResult) => {
  const { notices, runtime } = session;
  const { roomId, roomName } = response;
  const open = runtime.navigator.push({ __tpe: 'GroupSingle', roomId });
  return runOrNotify(
    session,
    Effect.tap(session.answerInvitation(response), (needsNotice) =>
      needsNotice ? notices.showNotice(Labels.chat.joined(roomName), { open }) : Effect.void,
    ),
    Labels.notDone.invitationAnswer,
    'Failed to respond to chatroom invitation',
    Logger.info,
  );
};
