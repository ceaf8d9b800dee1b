import { change } from '../core/change';
import { isTimeBased, timestampMillis } from '../core/Id';
import { Clock, Effect, Scope } from '../effect';
import type { CxId } from '../messages/shared/Ids';
import type { LoggedUser } from '../services/LoggedUser';
import type { SessionContext } from './SessionContext';
import * as UserAuxTeamStateSyntax from './team/UserAuxTeamStateSyntax';

/**
 * How far the server's clock is ahead of this device's, in milliseconds. The server has just created the connection's
 * id, which contains the server's time. If the server uses random ids instead, the difference is unknown.
 */
const readClockDifference = (connectionId: CxId, now: number) =>
  isTimeBased(connectionId) ? timestampMillis(connectionId) - now : undefined;

/** Copies what services need to know about the user to `loggedUser`, now and on each change until the scope closes. */
export const syncLoggedUser = ({ runtime, userId, state }: SessionContext, scope: Scope.Scope) => {
  /** The server may use the id again for later connections. Then it no longer contains the current time. */
  let lastId: CxId | undefined;
  const updateLoggedUser = Effect.flatMap(Clock.currentTimeMillis, (now) => {
    const { connectionId, appId, configuration, userAuxTeam } = state.now();
    const isNew = connectionId !== undefined && connectionId !== lastId;
    lastId = connectionId ?? lastId;
    return runtime.loggedUser.update((user) =>
      change<LoggedUser>(user, {
        user: userId,
        connectionId,
        appId,
        regionCode: configuration.region ?? user.regionCode,
        gsmMode: UserAuxTeamStateSyntax.isGsmMode(userAuxTeam, userId),
        serverClockAheadMs: isNew ? readClockDifference(connectionId, now) : user.serverClockAheadMs,
      }),
    );
  });
  // After the session, the app must not start any calls, and the user's choice of dialler no longer applies.
  const clearCallSettings = runtime.loggedUser.update((user) =>
    change<LoggedUser>(user, { connectionId: undefined, appId: undefined, gsmMode: false }),
  );
  return Effect.gen(function* () {
    yield* updateLoggedUser;
    const stop = state.listen(() => Effect.runSync(updateLoggedUser));
    yield* Scope.addFinalizer(scope, Effect.andThen(Effect.sync(stop), clearCallSettings));
  });
};
