import { Logger } from '../../core/Logger';
import { orPushed } from '../../core/orPushed';
import { Effect } from '../../effect';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { Session } from '../../session/Session';
import type { InvitationProblem } from '../../session/team/InvitationForm';
import type { UserAuxTeamState } from '../../session/team/UserAuxTeamState';
import { failureText } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';

/** The invited users, each with the time of the last invitation. */
export type Invited = UserAuxTeamState['invitedUsers'];

const failed = 'Failed to create the user';

/** Sends or resends an invitation. Resolves with the problem, if any. If the response is lost, asks `isSent`. */
export const sendInvitation = (
  { runtime, state, untilKnown }: Session,
  user: UserInfo,
  isSent: (invited: Invited) => boolean,
): Effect.Effect<InvitationProblem | undefined> =>
  Effect.match(
    orPushed(runtime.routing.user.createUser(user), state.source, untilKnown, ({ userAuxTeam }) =>
      isSent(userAuxTeam.invitedUsers),
    ),
    {
      onSuccess: (answer) => {
        if (!answer || answer.__tpe === 'UserCreatedSuccessfully') return undefined;
        Logger.error(failed);
        return answer.__tpe === 'UserNameConflict' ? 'UserNameConflict' : 'Forbidden';
      },
      onFailure: (failure) => {
        Logger.error(failed, failure);
        return failure.reason;
      },
    },
  );

/** The text that tells the user why an invitation failed, and what to do about it. */
export const problemText = (problem: InvitationProblem): string =>
  problem === 'UserNameConflict' ? Labels.userManagement.alreadyHere : failureText(Labels.notDone.invitation, problem);
