import type { Member } from '../../core/Codec';
import { change } from '../../core/change';
import { confirmByPush } from '../../core/confirmByPush';
import type { RequestFailure } from '../../core/RequestFailure';
import { makeSourceRef, map } from '../../core/SourceRef';
import { makeTakeLatest } from '../../core/takeLatest';
import { Effect } from '../../effect';
import type { ConfigurationUpdate } from '../../messages/config/ConfigurationUpdate';
import type { UserAuxId, UserId, WorkspaceId } from '../../messages/shared/Ids';
import type { UserStateUpdate } from '../../messages/user/UserStateUpdate';
import type { UserRouting } from '../api/UserRouting';
import { type LoggedUserRef, serverNow } from '../LoggedUser';
import { emptyUserStateData, type UserStateData } from './UserStateData';
import * as UserStateDataSyntax from './UserStateDataSyntax';

const updateIntervalMs = 60_000;

/** Keeps track of the states of all users. A state is either an aux state, such as lunch, or a workspace. */
export const makeUserStateService = (
  loggedUser: LoggedUserRef,
  routing: Pick<UserRouting, 'setAux' | 'setWorkspace'>,
) => {
  const data = makeSourceRef(emptyUserStateData);
  const signedInUserId = Effect.map(loggedUser.get, ({ user }) => user);
  const forSignedInUser = <A>(part: (states: UserStateData, userId: UserId | undefined) => A) =>
    Effect.flatMap(signedInUserId, (user) => Effect.map(data.get, (states) => part(states, user)));
  const latestChange = makeTakeLatest<UserId>();
  /** Asks the server to change the state of a user. The new state arrives as a push message. */
  const changeState = (
    userId: UserId,
    to: UserAuxId | WorkspaceId,
    untilOutcomeKnown: Effect.Effect<unknown>,
    sendRequest: (other?: UserId) => Effect.Effect<void, RequestFailure>,
  ) =>
    Effect.gen(function* () {
      const user = yield* signedInUserId;
      if (!user) return;
      const request = sendRequest(user === userId ? undefined : userId);
      yield* latestChange(
        userId,
        confirmByPush(request, data.source, untilOutcomeKnown, (states) =>
          UserStateDataSyntax.isUserInState(states, userId, to),
        ),
      );
    });

  return {
    /**
     * The current state of each user, or undefined while the states are awaited. Ignore `duration` here: only
     * `stateChoices` computes it.
     */
    userStates: map(data.source, ({ hasAllStates, stateInfos }) => (hasAllStates ? stateInfos : undefined)),
    /** Shows all users without a state if the server has not sent the states. */
    stopWaitingForStates: data.update((states) => change(states, { hasAllStates: true })),
    /** The skills that replace a user's own. Contains only users with such skills. */
    overriddenSkillsSource: map(data.source, ({ overriddenSkills }) => overriddenSkills),
    stateChoices: (userId: UserId) => map(data.source, (states) => UserStateDataSyntax.stateChoices(states, userId)),
    outgoingCallSkill: forSignedInUser(UserStateDataSyntax.outgoingCallSkill),
    activeWorkspace: forSignedInUser(UserStateDataSyntax.activeWorkspace),

    setConfiguration: (configuration: Member<typeof ConfigurationUpdate, 'AuxConfigUpdate'>) =>
      data.update((states) => UserStateDataSyntax.setConfiguration(states, configuration)),
    applyNotification: (update: UserStateUpdate) =>
      Effect.flatMap(serverNow(loggedUser), (now) =>
        data.update((states) => UserStateDataSyntax.applyNotification(states, update, now)),
      ),
    setMarkedUsers: (marked: ReadonlySet<UserId>) =>
      data.update((states) => UserStateDataSyntax.setMarkedUsers(states, marked)),
    /** Clears all states when the user logs out or a different user signs in. */
    reset: data.set(emptyUserStateData),

    setAux: (userId: UserId, auxId: UserAuxId, untilOutcomeKnown: Effect.Effect<unknown>) =>
      changeState(userId, auxId, untilOutcomeKnown, (other) => routing.setAux(other, auxId)),
    setWorkspace: (userId: UserId, workspaceId: WorkspaceId, untilOutcomeKnown: Effect.Effect<unknown>) =>
      changeState(userId, workspaceId, untilOutcomeKnown, (other) => routing.setWorkspace(other, workspaceId)),

    /** Runs forever. Every minute, updates how long users have been in their states. */
    keepDurationsCurrent: Effect.sleep(updateIntervalMs).pipe(
      Effect.andThen(serverNow(loggedUser)),
      Effect.flatMap((now) => data.update((states) => ({ ...states, now }))),
      Effect.forever,
    ),
  };
};
export type UserStateService = ReturnType<typeof makeUserStateService>;
