import { Logger } from '../../core/Logger';
import type { Session } from '../../session/Session';
import type { ChatRoomInvitationResult } from '../../ui/components/ChatNotificationItem';
import { orTell } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';

/** An answer that did not arrive can be given again. */
export const respondToRoomInvitation = (session: Session, answer: ChatRoomInvitationResult) =>
  orTell(
    session,
    session.answerInvitation(answer),
    Labels.notDone.invitationAnswer,
    'Failed to respond to chatroom invitation',
    Logger.info,
  );
