import { Effect } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { getIdNow } from '../../platform/IdSource';
import { matchesRoute, type Route } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import type { InvitationForm, InvitationProblem } from '../../session/team/InvitationForm';
import * as InvitationFormSyntax from '../../session/team/InvitationFormSyntax';
import { Labels } from '../../ui/labels/Labels';
import { type InvitedUsers, invitationProblemText, sendInvitation } from './sendInvitation';

export const updateInvitationForm = ({ state }: Session, by: (form: InvitationForm) => InvitationForm) =>
  state.part('invitationForm').update(by);

/** Sends an invitation to each valid address in the form. Closes the form if no address remains in it. */
export const sendInvitations = (route: Route<'InviteUsers'>, session: Session) =>
  Effect.gen(function* () {
    const { state, runtime, notices } = session;
    const readyInvitations = state
      .now()
      .invitationForm.filter((one) => InvitationFormSyntax.hasValidAddress(one) && !one.isSending);
    const { invitationsSent } = Labels.userManagement;
    yield* notices.removeForForm(route);
    yield* notices.removeStartingWith(invitationsSent); // an old notice of success would contradict a new failure
    yield* updateInvitationForm(session, InvitationFormSyntax.markSending);
    let sent = 0;
    let lastProblem: InvitationProblem | undefined;
    for (const address of new Set(readyInvitations.map(InvitationFormSyntax.getAddress))) {
      const { invitationForm, userAuxTeam } = state.now();
      const listedInvitation = invitationForm.find(
        (invitation) => InvitationFormSyntax.getAddress(invitation) === address,
      );
      if (!listedInvitation) continue; // the address was changed or discarded in the meantime
      const isInvited = (all: InvitedUsers) =>
        all.some(([{ userName }]) => userName.toLowerCase() === address.toLowerCase());

      const id = listedInvitation.id ?? ((yield* getIdNow) as UserId);
      const problem = !isInvited(userAuxTeam.invitedUsers)
        ? yield* sendInvitation(session, UserInfoSyntax.makeInvitedUser(id, address), isInvited)
        : listedInvitation.problem === 'Unanswered' // the earlier request succeeded, but its response was lost
          ? undefined
          : 'UserNameConflict';
      yield* updateInvitationForm(session, (form) =>
        InvitationFormSyntax.applySendResult(form, address, problem && { id, problem }),
      );
      if (problem) lastProblem = problem;
      else sent++;
    }
    if (sent > 0) yield* notices.showNotice(`${invitationsSent}: ${sent}`);
    if (!InvitationFormSyntax.isChanged(state.now().invitationForm)) {
      yield* runtime.navigator.close(matchesRoute(route));
    } else if (lastProblem) {
      const linkToForm = yield* runtime.navigator.keepFormReachable(route);
      if (linkToForm) yield* notices.showNotice(invitationProblemText(lastProblem), linkToForm);
    }
  });
