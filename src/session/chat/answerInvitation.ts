import { confirmByPush } from '../../core/confirmByPush';
import { isDeepEqual } from '../../core/isDeepEqual';
import type { RequestFailure } from '../../core/RequestFailure';
import { catchAndLogFailure } from '../../core/work';
import { Effect } from '../../effect';
import type { RoomGroupId } from '../../messages/shared/Ids';
import type { MainScreenState } from '../MainScreenState';
import type { SessionContext } from '../SessionContext';
import * as MessagingStateSyntax from './MessagingStateSyntax';

interface Answer {
  readonly roomId: RoomGroupId;
  readonly roomName: string;
  readonly accepted: boolean;
}

/**
 * Accepts or declines an invitation to a room, and opens the room after joining. Resolves with true if the room was not
 * opened because the user has navigated elsewhere. Ignores a second answer while the first is being sent.
 */
export const makeAnswerInvitation = ({ runtime, state, untilOutcomeKnown }: SessionContext) => {
  const { subscribe, unsubscribe } = runtime.routing.messaging;
  const roomsBeingAnswered = new Set<RoomGroupId>();
  const currentScreens = () => {
    const { navigationState, taskNotifications } = state.now();
    return [navigationState, taskNotifications.drawerOpen];
  };
  return (answer: Answer): Effect.Effect<boolean, RequestFailure> =>
    Effect.suspend(() => {
      const { roomId, accepted } = answer;
      if (roomsBeingAnswered.has(roomId)) return Effect.succeed(false);
      const from = currentScreens();
      roomsBeingAnswered.add(roomId);
      const applyAnswer = (given: Answer) =>
        state.part('messaging').update((messaging) => MessagingStateSyntax.applyInvitationAnswer(messaging, given));
      const isInvited = ({ messaging }: MainScreenState) =>
        messaging.roomNotifications.get(roomId)?.__tpe === 'RoomInvitation';
      return confirmByPush(
        (accepted ? subscribe : unsubscribe)(roomId),
        state.source,
        untilOutcomeKnown,
        (now, before) => (accepted ? now.messaging.rooms.has(roomId) : isInvited(before) && !isInvited(now)),
      ).pipe(
        Effect.andThen(applyAnswer(answer)),
        // If the room no longer exists, removes the invitation.
        Effect.tapError(({ reason }) =>
          reason === 'Overtaken' ? applyAnswer({ ...answer, accepted: false }) : Effect.void,
        ),
        Effect.ensuring(Effect.sync(() => roomsBeingAnswered.delete(roomId))),
        Effect.andThen(
          Effect.suspend(() => {
            if (!accepted || !isDeepEqual(currentScreens(), from)) return Effect.succeed(accepted);
            const open = runtime.navigator.push({ __tpe: 'GroupSingle', roomId });
            return Effect.as(catchAndLogFailure(open, 'Failed to open a room'), false);
          }),
        ),
      );
    });
};
export type AnswerInvitation = ReturnType<typeof makeAnswerInvitation>;
