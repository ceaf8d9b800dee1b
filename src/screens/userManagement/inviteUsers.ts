import { Effect } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { getIdNow } from '../../platform/IdSource';
import { type Route, sameAs } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import type { InvitationForm, InvitationProblem } from '../../session/team/InvitationForm';
import * as InvitationFormSyntax from '../../session/team/InvitationFormSyntax';
import { Labels } from '../../ui/labels/Labels';
import { type Invited, problemText, sendInvitation } from './sendInvitation';

export const changeForm = ({ state }: Session, by: (form: InvitationForm) => InvitationForm) =>
  state.part('invitationForm').update(by);

/** Sends all complete invitations of the form. Closes its screen if none is left. */
export const sendInvitations = (route: Route<'InviteUsers'>, session: Session) =>
  Effect.gen(function* () {
    const { state, runtime, notices } = session;
    const ready = state.now().invitationForm.filter((one) => InvitationFormSyntax.isReady(one) && !one.onItsWay);
    const { invitationsSent } = Labels.userManagement;
    yield* notices.forget(route);
    yield* notices.takeBack(invitationsSent); // an old success would contradict new failures
    yield* changeForm(session, InvitationFormSyntax.markSending);
    let sent = 0;
    let failed: InvitationProblem | undefined;
    for (const address of new Set(ready.map(InvitationFormSyntax.addressOf))) {
      const { invitationForm, userAuxTeam } = state.now();
      const earlier = invitationForm.find((invitation) => InvitationFormSyntax.addressOf(invitation) === address);
      if (!earlier) continue; // the address was changed or discarded meanwhile
      const isInvited = (all: Invited) =>
        all.some(([{ userName }]) => userName.toLowerCase() === address.toLowerCase());

      const id = earlier.id ?? ((yield* getIdNow) as UserId);
      const problem = !isInvited(userAuxTeam.invitedUsers)
        ? yield* sendInvitation(session, UserInfoSyntax.invited(id, address), isInvited)
        : earlier.problem === 'Unanswered' // the request without a response did succeed
          ? undefined
          : 'UserNameConflict';
      yield* changeForm(session, (form) => InvitationFormSyntax.applyAnswer(form, address, problem && { id, problem }));
      if (problem) failed = problem;
      else sent++;
    }
    if (sent > 0) yield* notices.tell(`${invitationsSent}: ${sent}`);
    if (!InvitationFormSyntax.isChanged(state.now().invitationForm)) {
      yield* runtime.navigator.close(sameAs(route));
    } else if (failed) {
      const back = yield* runtime.navigator.bringBack(route);
      if (back) yield* notices.tell(problemText(failed), back);
    }
  });
