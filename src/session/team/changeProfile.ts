import { confirmByPush } from '../../core/confirmByPush';
import { isDeepEqual } from '../../core/isDeepEqual';
import type { RequestFailure } from '../../core/RequestFailure';
import { Effect, Semaphore } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { PushChannel } from '../push/PushChannel';
import type { SessionContext } from '../SessionContext';
import * as UserAuxTeamStateSyntax from './UserAuxTeamStateSyntax';

const userNotFound: RequestFailure = { reason: 'Overtaken', message: 'User not found' };
const notAllowed: RequestFailure = { reason: 'Forbidden', message: 'Unauthorized' };

/**
 * Changes the profile of the signed-in user or a colleague. The app always sends the whole profile, so a stale profile
 * would undo other people's changes. Therefore changes run one at a time, and only when the state is up to date.
 */
export const makeChangeProfile = (
  { runtime, state, untilOutcomeKnown }: SessionContext,
  { ensureProfilesCurrent }: Pick<PushChannel, 'ensureProfilesCurrent'>,
) => {
  const changeLock = Semaphore.makeUnsafe(1);
  const profileOf = (userId: UserId) =>
    Effect.flatMap(state.get, ({ userAuxTeam }) => {
      const profile = UserAuxTeamStateSyntax.findProfile(userAuxTeam, userId);
      return profile ? Effect.succeed(profile) : Effect.fail(userNotFound);
    });
  return (userId: UserId, by: (profile: UserInfo) => UserInfo): Effect.Effect<void, RequestFailure> =>
    Effect.gen(function* () {
      yield* ensureProfilesCurrent;
      const change = Effect.flatMap(runtime.routing.user.modifyUser(by(yield* profileOf(userId))), ({ __tpe }) =>
        __tpe === 'UserModifiedSuccessfully' ? Effect.void : Effect.fail(notAllowed),
      );
      yield* confirmByPush(change, state.source, untilOutcomeKnown, ({ userAuxTeam }) => {
        const profile = UserAuxTeamStateSyntax.findProfile(userAuxTeam, userId);
        return profile !== undefined && isDeepEqual(by(profile), profile);
      });
      const user = by(yield* profileOf(userId));
      yield* state.part('userAuxTeam').update((team) => UserAuxTeamStateSyntax.updateUser(team, { user }));
    }).pipe(changeLock.withPermit);
};
export type ChangeProfile = ReturnType<typeof makeChangeProfile>;
