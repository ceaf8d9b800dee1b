import type { SignedIn } from '../../core/HttpService';
import { Logger } from '../../core/Logger';
import { Cause, Effect, Redacted } from '../../effect';
import * as CredentialStore from '../../platform/CredentialStore';
import type { Credentials } from '../../platform/Credentials';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';
import * as LoggedUser from '../../services/LoggedUser';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { StateManager } from '../../services/StateManager';

const signInTimeout = '30 seconds';
const longEnough = 6;

/** Some stores never answer. */
const soon = <A>(work: Effect.Effect<A, Error>) => Effect.timeout(work, '5 seconds');
export const forgetCredentials = soon(CredentialStore.reset);

/** With what the user signed in last, if that can be used again. */
export const storedCredentials = Effect.map(
  Effect.orElseSucceed(soon(CredentialStore.get), () => undefined),
  (stored) => (stored?.userName && Redacted.value(stored.password).length >= longEnough ? stored : undefined),
);

/** Not every browser keeps credentials. The user can work all the same, but has to sign in again next time. */
const remember = (credentials: Credentials) =>
  Effect.catch(soon(CredentialStore.set(credentials)), ({ message }) =>
    Effect.suspend(() => {
      Logger.warn('The credentials are not remembered', message);
      return Effect.ignore(forgetCredentials); // else the next start would sign in the user before
    }),
  );

export const emptyServices = ({ loggedUser, userStates, messenger, addressBook, outgoingFiles }: MobileRuntime) =>
  Effect.gen(function* () {
    yield* LoggedUser.reset(loggedUser);
    for (const service of [userStates, messenger, addressBook, outgoingFiles]) yield* service.reset;
  });

/** What the services hold belongs to the user who signed in last. */
const makeReady = (runtime: MobileRuntime, { userId }: SignedIn) =>
  Effect.flatMap(runtime.loggedUser.get, ({ user }) =>
    user === userId ? LoggedUser.reset(runtime.loggedUser) : emptyServices(runtime),
  );

type SignInFailure = 'InvalidCredentials' | 'SignInFailed';

/** Signs in and prepares the app and the phone for the user. If any of it fails, nobody is signed in. */
export const signIn = (
  runtime: MobileRuntime,
  { userName, password }: Credentials,
): Effect.Effect<SignedIn, SignInFailure> => {
  const { httpService } = runtime;
  const loginName = userName.toLowerCase();
  return Effect.gen(function* () {
    const credentials = yield* httpService.credentials;
    if (credentials && credentials.userName !== loginName) return yield* Effect.fail('Somebody else is signed in');
    const user = yield* httpService.login(loginName, password);
    yield* makeReady(runtime, user);
    yield* httpService.rememberCredentials({ userName: loginName, password, ...user });
    yield* LocalStorageRuntime.setOfflineState(false);
    yield* remember({ userName, password });
    yield* StateManager.login({ customerId: user.ccId, userId: user.userId, userName });
    return user;
  }).pipe(
    Effect.timeout(signInTimeout),
    Effect.catchCause((cause) =>
      Effect.gen(function* () {
        const failure = Cause.squash(cause);
        Logger.error('Failed to sign in', failure);
        yield* httpService.signOut;
        const reason: SignInFailure = failure === 'InvalidCredentials' ? failure : 'SignInFailed';
        return yield* Effect.fail(reason);
      }),
    ),
  );
};
