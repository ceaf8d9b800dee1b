import { orPushed } from '../../core/orPushed';
import type { RequestFailure } from '../../core/RequestFailure';
import { same } from '../../core/same';
import { Effect, Semaphore } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { PushChannel } from '../push/PushChannel';
import type { SessionContext } from '../SessionContext';
import * as UserAuxTeamStateSyntax from './UserAuxTeamStateSyntax';

const gone: RequestFailure = { reason: 'Overtaken', message: 'There is no such user' };
const notAllowed: RequestFailure = { reason: 'Forbidden', message: 'Unauthorized' };

/**
 * Changes the profile of the signed-in user or a colleague. A profile is always sent as a whole, so a stale one would
 * undo what others have changed. Therefore changes run one at a time, and only while the state is certainly up to date.
 */
export const makeChangeProfile = (
  { runtime, state, untilKnown }: SessionContext,
  { makeSure }: Pick<PushChannel, 'makeSure'>,
) => {
  const oneAtATime = Semaphore.makeUnsafe(1);
  const profileOf = (userId: UserId) =>
    Effect.flatMap(state.get, ({ userAuxTeam }) => {
      const profile = UserAuxTeamStateSyntax.profileOf(userAuxTeam, userId);
      return profile ? Effect.succeed(profile) : Effect.fail(gone);
    });
  return (userId: UserId, by: (profile: UserInfo) => UserInfo): Effect.Effect<void, RequestFailure> =>
    Effect.gen(function* () {
      yield* makeSure;
      const change = Effect.flatMap(runtime.routing.user.modifyUser(by(yield* profileOf(userId))), ({ __tpe }) =>
        __tpe === 'UserModifiedSuccessfully' ? Effect.void : Effect.fail(notAllowed),
      );
      yield* orPushed(change, state.source, untilKnown, ({ userAuxTeam }) => {
        const profile = UserAuxTeamStateSyntax.profileOf(userAuxTeam, userId);
        return profile !== undefined && same(by(profile), profile);
      });
      const user = by(yield* profileOf(userId));
      yield* state.part('userAuxTeam').update((team) => UserAuxTeamStateSyntax.userInfoUpdate(team, { user }));
    }).pipe(oneAtATime.withPermit);
};
export type ChangeProfile = ReturnType<typeof makeChangeProfile>;
