import type { SignedInUser } from '../../core/HttpService';
import { Logger } from '../../core/Logger';
import { Cause, Effect, Redacted } from '../../effect';
import * as CredentialStore from '../../platform/CredentialStore';
import type { Credentials } from '../../platform/Credentials';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';
import * as LoggedUser from '../../services/LoggedUser';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { StateManager } from '../../services/StateManager';

const signInTimeout = '30 seconds';
const minStoredPasswordLength = 6;

/** Fails after five seconds, because some credential stores never respond. */
const withStoreTimeout = <A>(work: Effect.Effect<A, Error>) => Effect.timeout(work, '5 seconds');
export const forgetCredentials = withStoreTimeout(CredentialStore.reset);

/** The credentials of the last sign-in. Undefined if they are missing, unreadable, or have too short a password. */
export const storedCredentials = Effect.map(
  Effect.orElseSucceed(withStoreTimeout(CredentialStore.get), () => undefined),
  (stored) =>
    stored?.userName && Redacted.value(stored.password).length >= minStoredPasswordLength ? stored : undefined,
);

/** Stores the credentials for the next start. If that fails, as in some browsers, the next start shows the login. */
const storeCredentials = (credentials: Credentials) =>
  Effect.catch(withStoreTimeout(CredentialStore.set(credentials)), ({ message }) =>
    Effect.suspend(() => {
      Logger.warn('Failed to store the credentials', message);
      return Effect.ignore(forgetCredentials); // otherwise the next start would sign in the previous user
    }),
  );

export const resetServices = ({ loggedUser, userStates, messenger, addressBook, outgoingFiles }: MobileRuntime) =>
  Effect.gen(function* () {
    yield* LoggedUser.reset(loggedUser);
    for (const service of [userStates, messenger, addressBook, outgoingFiles]) yield* service.reset;
  });

/** Clears all services, or only `loggedUser` if the same user returns. */
const resetServicesFor = (runtime: MobileRuntime, { userId }: SignedInUser) =>
  Effect.flatMap(runtime.loggedUser.get, ({ user }) =>
    user === userId ? LoggedUser.reset(runtime.loggedUser) : resetServices(runtime),
  );

type SignInFailure = 'InvalidCredentials' | 'SignInFailed';

/** Signs in, and prepares the app and the phone for the user. If any step fails, signs out again. */
export const signIn = (
  runtime: MobileRuntime,
  { userName, password }: Credentials,
): Effect.Effect<SignedInUser, SignInFailure> => {
  const { httpService } = runtime;
  const loginName = userName.toLowerCase();
  return Effect.gen(function* () {
    const credentials = yield* httpService.credentials;
    if (credentials && credentials.userName !== loginName) return yield* Effect.fail('Another user is signed in');
    const user = yield* httpService.login(loginName, password);
    yield* resetServicesFor(runtime, user);
    yield* httpService.rememberCredentials({ userName: loginName, password, ...user });
    yield* LocalStorageRuntime.setOfflineState(false);
    yield* storeCredentials({ userName, password });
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
