import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import type { Session } from '../../session/Session';
import type { ChatRoomInvitationResult } from '../../ui/components/ChatNotificationItem';
import { orTell } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';

/** Accepts or declines a room invitation. If the request fails, the invitation stays, so that the user can retry. */
export const respondToRoomInvitation = (session: Session, answer: ChatRoomInvitationResult) => {
  const { notices, runtime } = session;
  const { roomId, roomName } = answer;
  const open = runtime.navigator.push({ __tpe: 'GroupSingle', roomId });
  return orTell(
    session,
    Effect.tap(session.answerInvitation(answer), (isToOpen) =>
      isToOpen ? notices.tell(Labels.chat.joined(roomName), { open }) : Effect.void,
    ),
    Labels.notDone.invitationAnswer,
    'Failed to respond to chatroom invitation',
    Logger.info,
  );
};
