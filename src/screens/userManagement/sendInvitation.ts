import { confirmByPush } from '../../core/confirmByPush';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { Session } from '../../session/Session';
import type { InvitationProblem } from '../../session/team/InvitationForm';
import type { UserAuxTeamState } from '../../session/team/UserAuxTeamState';
import { makeFailureText } from '../../ui/components/runOrNotify';
import { Labels } from '../../ui/labels/Labels';

/** The invited users, each with the time of the last invitation. */
export type InvitedUsers = UserAuxTeamState['invitedUsers'];

const failureMessage = 'Failed to create the user';

/**
 * Sends or resends an invitation. Resolves with the problem, if any. If the response is lost, `isSent` checks the
 * pushed invitations to find out whether the request succeeded.
 */
export const sendInvitation = (
  { runtime, state, untilOutcomeKnown }: Session,
  user: UserInfo,
  isSent: (invited: InvitedUsers) => boolean,
): Effect.Effect<InvitationProblem | undefined> =>
  Effect.match(
    confirmByPush(runtime.routing.user.createUser(user), state.source, untilOutcomeKnown, ({ userAuxTeam }) =>
      isSent(userAuxTeam.invitedUsers),
    ),
    {
      onSuccess: (answer) => {
        if (!answer || answer.__tpe === 'UserCreatedSuccessfully') return undefined;
        Logger.error(failureMessage);
        return answer.__tpe === 'UserNameConflict' ? 'UserNameConflict' : 'Forbidden';
      },
      onFailure: (failure) => {
        Logger.error(failureMessage, failure);
        return failure.reason;
      },
    },
  );

/** The text that tells the user why an invitation failed, and what to do about it. */
export const invitationProblemText = (problem: InvitationProblem): string =>
  problem === 'UserNameConflict'
    ? Labels.userManagement.alreadyHere
    : makeFailureText(Labels.notDone.invitation, problem);
