import { change, put } from '../../core/change';
import { Logger } from '../../core/Logger';
import { orPushed } from '../../core/orPushed';
import { Effect, Result } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import { type Route, sameAs } from '../../services/navigation/Route';
import type { EditedNames } from '../../session/EditedNames';
import type { Session } from '../../session/Session';
import * as UserAuxTeamStateSyntax from '../../session/UserAuxTeamStateSyntax';
import { orTell, tellFailure } from '../../ui/components/orTell';
import type { Action } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';
import { type Invited, problemText, sendInvitation } from './sendInvitation';
import type { UserEditEvent } from './UserEditScreen';

/** When somebody was invited the last time. Absent for others. */
const invitedAt = (invited: Invited, userId: UserId) => invited.find(([{ id }]) => id === userId)?.[1];

const save = (session: Session, userId: UserId, names: EditedNames) =>
  Effect.gen(function* () {
    const { runtime, state, notices } = session;
    yield* notices.takeBack(Labels.notDone.profile);
    const answer = yield* Effect.result(session.changeProfile(userId, (profile) => change(profile, names)));
    const form = { __tpe: 'UserEdit', userId } as const;
    const wasLeft = !state.now().navigationState.some(sameAs(form));
    if (Result.isSuccess(answer)) {
      if (wasLeft) yield* notices.tell(Labels.userManagement.isSaved);
      return true;
    }
    Logger.error('Failed to save the changes', answer.failure);
    if (wasLeft) yield* keepNames(session, userId, names);
    const back = yield* runtime.navigator.bringBack(form);
    yield* tellFailure(session, Labels.notDone.profile, answer.failure, back?.open);
    return false;
  });

const resendInvite = (session: Session, userId: UserId, names: EditedNames) =>
  Effect.gen(function* () {
    const { userAuxTeam } = yield* session.state.get;
    const user = UserAuxTeamStateSyntax.profileOf(userAuxTeam, userId);
    if (!user) return false;
    const before = invitedAt(userAuxTeam.invitedUsers, userId);
    const isSent = (invited: Invited) => invitedAt(invited, userId) !== before;
    const problem = yield* sendInvitation(session, change(user, names), isSent);
    yield* session.notices.tell(problem ? problemText(problem) : Labels.userManagement.invitationsSent(1));
    return !problem;
  });

const cancelInvite = (session: Session, userId: UserId) =>
  orTell(
    session,
    orPushed(
      session.runtime.routing.user.cancelInvite(userId),
      session.state.source,
      session.untilKnown,
      ({ userAuxTeam }) => invitedAt(userAuxTeam.invitedUsers, userId) === undefined,
    ),
    Labels.notDone.cancelInvite,
    'Failed to cancel invite',
  );

/** Keeps what is typed in the form of a user, or forgets it. */
export const keepNames = ({ state }: Session, userId: UserId, names?: EditedNames) =>
  state.part('editedNames').update((all) => put(all, userId, names));

/** Yields whether the screen has done its work. */
const carryOut = (session: Session, userId: UserId, event: UserEditEvent) => {
  switch (event.__tpe) {
    case 'NamesTyped':
      return Effect.as(keepNames(session, userId, event.typed), false);
    case 'ChangesSaved':
      return save(session, userId, event.names);
    case 'InviteResent':
      return resendInvite(session, userId, event.names);
    case 'InviteCancelled':
      return cancelInvite(session, userId);
  }
};

/** The screen closes once that is done. */
export const onUserEditEvent =
  (route: Route<'UserEdit'>, session: Session) =>
  (event: UserEditEvent): Action =>
    Effect.flatMap(carryOut(session, route.userId, event), (done) =>
      done ? session.runtime.navigator.close(sameAs(route)) : Effect.void,
    );
