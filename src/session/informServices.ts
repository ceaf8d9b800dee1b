import { change } from '../core/change';
import { timestampMillis } from '../core/Id';
import { Clock, Effect, Scope } from '../effect';
import type { LoggedUser } from '../services/LoggedUser';
import type { SessionContext } from './SessionContext';
import * as UserAuxTeamStateSyntax from './team/UserAuxTeamStateSyntax';

/** Lets the services know what the session knows of the signed-in user: at once, and until the scope ends. */
export const informServices = ({ runtime, userId, state }: SessionContext, scope: Scope.Scope) => {
  const inform = Effect.flatMap(Clock.currentTimeMillis, (now) => {
    const { connectionId, appId, configuration, userAuxTeam } = state.now();
    return runtime.loggedUser.update((user) => {
      const isNew = connectionId !== undefined && connectionId !== user.connectionId;
      return change<LoggedUser>(user, {
        user: userId,
        connectionId,
        appId,
        regionCode: configuration.region ?? user.regionCode,
        gsmMode: UserAuxTeamStateSyntax.isGsmMode(userAuxTeam, userId),
        // The server has made the id of the connection just now.
        clockDifference: isNew ? timestampMillis(connectionId) - now : user.clockDifference,
      });
    });
  });
  // No call of this user may reach the phone any more, or leave it in the user's way.
  const endCalls = runtime.loggedUser.update((user) =>
    change<LoggedUser>(user, { connectionId: undefined, appId: undefined, gsmMode: false }),
  );
  return Effect.gen(function* () {
    yield* inform;
    const stop = state.listen(() => Effect.runSync(inform));
    yield* Scope.addFinalizer(scope, Effect.andThen(Effect.sync(stop), endCalls));
  });
};
