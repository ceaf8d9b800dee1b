import { changeIn } from '../../core/change';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import * as MessagingStateSyntax from '../../session/MessagingStateSyntax';
import type { Session } from '../../session/Session';
import type { ChatRoomInvitationResult } from '../../ui/components/ChatNotificationItem';

/** Opens the room once the user is in it. An answer that did not arrive can be given again. */
export const respondToRoomInvitation = ({ runtime, state }: Session, answer: ChatRoomInvitationResult) => {
  const { roomId, accepted } = answer;
  const { subscribe, unsubscribe } = runtime.routing.messaging;
  return Effect.matchEffect((accepted ? subscribe : unsubscribe)(roomId), {
    onFailure: ({ message }) => Effect.sync(() => Logger.info('Failed to respond to chatroom invitation', message)),
    onSuccess: () =>
      Effect.andThen(
        state.update((held) =>
          changeIn(held, 'messaging', (messaging) => MessagingStateSyntax.invitationAnswered(messaging, answer)),
        ),
        accepted ? runtime.navigator.push({ __tpe: 'GroupSingle', roomId }) : Effect.void,
      ),
  });
};
