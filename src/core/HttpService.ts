import { Clock, Effect, Exit, Fiber, Option, Redacted, Result } from '../effect';
import type { Credentials } from '../platform/Credentials';
import { type Codec, type Json, nothing } from './Codec';
import { get, type HttpRequest, hasDotSegment, withJsonBody, withProtocolVersion, withToken } from './HttpRequest';
import * as Factory from './HttpRequestFactory';
import { type HttpResponse, readBody } from './HttpResponse';
import type { HttpServer } from './HttpServer';
import type { HttpServiceFailure } from './HttpServiceFailure';
import { JsonFailure } from './JsonFailure';
import { Logger } from './Logger';
import { makeTopic, type Source } from './SourceRef';
import { srpLogin, type UserLoginSuccess } from './srpLogin';
import { startFiber } from './work';

export type SignedInUser = Omit<UserLoginSuccess, 'token'>;
/** The user's ids and credentials. Requests use the credentials to sign in whenever there is no valid token. */
interface KnownCredentials extends Credentials, SignedInUser {}
/** An access token, which only the server that issued it accepts. */
export interface Token {
  readonly server: HttpServer;
  readonly text: string;
}

interface RunningSignIn extends Credentials {
  readonly fiber: Fiber.Fiber<SignedInUser, HttpServiceFailure>;
}
interface State {
  /** The servers in round-robin order, starting with the next one to use. */
  readonly servers: readonly HttpServer[];
  readonly credentials?: KnownCredentials | undefined;
  /**
   * Credentials that the server has refused. Requests do not sign in with them again until `allowRefusedCredentials`
   * runs, since further failures could lock the account.
   */
  readonly refusedCredentials?: KnownCredentials | undefined;
  /** Whether a sign-in has succeeded since the server last refused the remembered credentials. */
  readonly hasSignedIn?: boolean;
  readonly token?: Token | undefined;
  readonly signIn?: RunningSignIn | undefined;
  /** Incremented on each sign-out. A running request that sees a new count stops and discards its response. */
  readonly signOutCount: number;
}

const maxAttempts = 3;
const maxRenewals = 3;
/** If an endpoint fails again within this time (ms), the endpoint is probably broken, not the connection. */
const failureWindowMs = 60_000;
const protocolVersion = 2;
const verifyTokenRequest = get('/auth/token/verify');

type ResponseEffect<B> = Effect.Effect<HttpResponse<B>, HttpServiceFailure>;

/** The client of the service's API. Handles server rotation, sign-in, token renewal and retries. */
export interface HttpService {
  /** Succeeds with any status except 412, which means an expired token. The caller interprets the status. */
  readonly request: <A, B>(request: HttpRequest<A>, body: Codec<A>, responseCodec: Codec<B>) => ResponseEffect<B>;
  readonly unauthenticatedRequest: <A, B>(
    request: HttpRequest<A>,
    body: Codec<A>,
    responseCodec: Codec<B>,
  ) => ResponseEffect<B>;
  /** Returns a token for file transfers and the push connection. With `verify`, the server first checks the token. */
  readonly token: (options: { readonly verify: boolean }) => Effect.Effect<Token, HttpServiceFailure>;
  /** Signs in without remembering the credentials. Call `rememberCredentials` to let requests sign in again. */
  readonly login: (userName: string, password: Redacted.Redacted) => Effect.Effect<SignedInUser, HttpServiceFailure>;
  readonly credentials: Effect.Effect<KnownCredentials | undefined>;
  readonly rememberCredentials: (credentials: KnownCredentials) => Effect.Effect<void>;
  /** Allows refused credentials to be sent once more. */
  readonly allowRefusedCredentials: Effect.Effect<void>;
  /** Publishes the time (Unix ms) of a request that got no response, since the push connection may be lost too. */
  readonly lostRequestTimes: Source<number>;
  readonly useServers: (servers: readonly HttpServer[]) => Effect.Effect<void>;
  readonly signOut: Effect.Effect<void>;
}

export const makeHttpService = (servers: readonly HttpServer[], send: Factory.Send = Factory.send): HttpService => {
  let state: State = { servers, signOutCount: 0 };
  const setState = (fields: Partial<State>) => {
    state = { ...state, ...fields };
  };

  const nextServer = (): HttpServer | undefined => {
    const [head, ...tail] = state.servers;
    if (head) setState({ servers: [...tail, head] });
    return head;
  };
  const dropToken = (token: Token) => {
    if (state.token === token) setState({ token: undefined });
  };

  const areSameCredentials = (a: Credentials, b: Credentials) =>
    a.userName === b.userName && Redacted.value(a.password) === Redacted.value(b.password);

  const loginOnServers = (login: Credentials) =>
    Effect.gen(function* () {
      const triedServers = new Set<HttpServer>();
      for (let server = nextServer(); server && !triedServers.has(server); server = nextServer()) {
        triedServers.add(server);
        const answer = yield* Effect.result(srpLogin(send, server, login.userName, login.password));
        if (Result.isSuccess(answer)) {
          const { token: text, ...signedIn } = answer.success;
          setState({ token: { server, text }, hasSignedIn: true });
          return signedIn;
        }
        if (answer.failure === 'InvalidCredentials') {
          const { credentials, hasSignedIn } = state;
          const isKnown = credentials && areSameCredentials(credentials, login);
          // After a lost connection, phones and browsers may send the last step of a sign-in twice. The server rejects
          // the duplicate even if the password is right. So credentials that have worked before get a second try.
          if (isKnown && hasSignedIn) {
            setState({ hasSignedIn: false });
            triedServers.clear();
            continue;
          }
          if (isKnown) setState({ refusedCredentials: credentials });
          return yield* Effect.fail(answer.failure);
        }
      }
      return yield* Effect.fail('ServerUnavailable' as const);
    }).pipe(
      Effect.catchDefect((defect) => {
        Logger.error('Sign-in failed unexpectedly', defect);
        return Effect.fail('ServerUnavailable' as const);
      }),
    );

  /** Waits for the result of a running sign-in. Fails with 'NoCredentials' if a sign-out interrupts the sign-in. */
  const waitForSignIn = ({ fiber }: RunningSignIn): Effect.Effect<SignedInUser, HttpServiceFailure> =>
    Effect.flatMap(Fiber.await(fiber), (exit) =>
      Exit.isSuccess(exit)
        ? Effect.succeed(exit.value)
        : Effect.fail(Option.getOrElse(Exit.findErrorOption(exit), () => 'NoCredentials' as const)),
    );

  /**
   * Signs in. Only one sign-in runs at a time, and callers with the same credentials share its result. It runs on its
   * own fiber, so that it continues when one of the callers is interrupted.
   */
  const signIn = (login: Credentials): Effect.Effect<SignedInUser, HttpServiceFailure> =>
    Effect.suspend(() => {
      const { signIn: running, signOutCount } = state;
      if (running && areSameCredentials(running, login)) return waitForSignIn(running);
      if (running) {
        const next = Effect.suspend(() =>
          state.signOutCount === signOutCount ? signIn(login) : Effect.fail('NoCredentials' as const),
        );
        return Effect.andThen(Fiber.await(running.fiber), next);
      }
      setState({ token: undefined });
      const mine = { ...login, fiber: startFiber(loginOnServers(login)) };
      setState({ signIn: mine });
      mine.fiber.addObserver(() => {
        if (state.signIn === mine) setState({ signIn: undefined });
      });
      return waitForSignIn(mine);
    });

  const lostRequests = makeTopic<number>();
  /** For each endpoint, when its last request without a response was sent (Unix ms). */
  const lastFailureTimes = new Map<string, number>();
  /** Identifies the endpoint of a request: the server, the method, and the path without ids. */
  const getEndpoint = ({ method, path }: HttpRequest<Json>, { hostName }: HttpServer) =>
    `${hostName} ${method} ${path.replace(/[0-9a-f-]{36}/g, '')}`;
  /**
   * Records that an endpoint has not responded. Returns whether the connection may be the cause, so that a new sign-in
   * could help. If the same endpoint keeps failing, probably only that endpoint is broken.
   */
  const recordFailure = (endpoint: string, sentAt: number) => {
    const before = lastFailureTimes.get(endpoint);
    lastFailureTimes.set(endpoint, sentAt);
    return before === undefined || sentAt - before > failureWindowMs;
  };

  const encodeRequest = <A>(request: HttpRequest<A>, body: Codec<A>) =>
    Effect.suspend(() => {
      const json = hasDotSegment(request.path)
        ? new JsonFailure('The path contains "." or ".."')
        : withJsonBody(request, body);
      if (!(json instanceof JsonFailure)) return Effect.succeed(json);
      Logger.error('Error when performing request', request.method, request.path, json.safeMessage);
      return Effect.fail('MaxAttemptsExceeded' as const);
    });

  const sendAuthenticated = (request: HttpRequest<Json>) =>
    Effect.gen(function* () {
      const { signOutCount, credentials: initialCredentials } = state;
      const sentAt = yield* Clock.currentTimeMillis;
      let attempts = 0;
      let renewals = 0;
      let mayHaveArrived = false;
      const getLostReason = (): HttpServiceFailure => (mayHaveArrived ? 'MaxAttemptsExceeded' : 'ServerUnavailable');
      while (state.signOutCount === signOutCount) {
        const { token, credentials, refusedCredentials, signIn: running } = state;
        if (!token) {
          if (!credentials) break;
          if (running && !areSameCredentials(running, credentials)) {
            yield* Fiber.await(running.fiber); // the running sign-in may provide a token
            continue;
          }
          if (credentials === refusedCredentials) return yield* Effect.fail('InvalidCredentials' as const);
          yield* Effect.mapError(signIn(credentials), (failure) =>
            failure === 'ServerUnavailable' ? getLostReason() : failure,
          );
          continue;
        }
        const sent = withProtocolVersion(withToken(request, token.text), protocolVersion);
        const answer = yield* Effect.result(send(token.server, sent));
        const endpoint = getEndpoint(request, token.server);
        if (state.signOutCount !== signOutCount) {
          attempts++; // the request may have succeeded
          break;
        }
        if (Result.isFailure(answer)) {
          const { method, path } = request;
          Logger.error('Error when performing request', token.server, method, path, answer.failure.message);
          attempts++;
          mayHaveArrived ||= !answer.failure.isUnsent;
          if (attempts < maxAttempts && !request.once) continue;
          if (path === verifyTokenRequest.path || recordFailure(endpoint, sentAt)) {
            if (!request.once) dropToken(token); // forces a new sign-in, which uses the next server
            lostRequests.publish(sentAt);
          }
          return yield* Effect.fail(getLostReason());
        }
        if (answer.success.status.code === 412) {
          Logger.info('Token has expired, refreshing new token', token.server, request.method, request.path);
          dropToken(token);
          renewals++;
          if (renewals > maxRenewals) return yield* Effect.fail('TokenExpired' as const);
        } else {
          lastFailureTimes.delete(endpoint);
          const response: HttpResponse<unknown> = { ...answer.success, ...(attempts > 0 && { isRepeat: true }) };
          return { response, token };
        }
      }
      // A request sent before the sign-out may have succeeded. 'MaxAttemptsExceeded' makes the caller check the result.
      // The check must not run if another user has signed in since.
      const isSameUser = !state.credentials || state.credentials.userId === initialCredentials?.userId;
      return yield* Effect.fail(
        attempts > 0 && isSameUser ? ('MaxAttemptsExceeded' as const) : ('NoCredentials' as const),
      );
    });

  const sendUnauthenticated = (request: HttpRequest<Json>) =>
    Effect.gen(function* () {
      for (let attempts = 0; attempts < maxAttempts; attempts++) {
        const server = nextServer();
        if (!server) return yield* Effect.fail('ServerUnavailable' as const);
        const answer = yield* Effect.result(send(server, request));
        if (Result.isSuccess(answer)) return answer.success;
        const { method, path } = request;
        Logger.error('Error when performing unsafe request ', server, method, path, answer.failure.message);
      }
      return yield* Effect.fail('MaxAttemptsExceeded' as const);
    });

  return {
    lostRequestTimes: lostRequests.source,
    request: (request, body, responseCodec) =>
      encodeRequest(request, body).pipe(
        Effect.flatMap(sendAuthenticated),
        Effect.map(({ response }) => readBody(response, responseCodec)),
      ),
    unauthenticatedRequest: (request, body, responseCodec) =>
      encodeRequest(request, body).pipe(
        Effect.flatMap(sendUnauthenticated),
        Effect.map((response) => readBody(response, responseCodec)),
      ),
    token: (options) =>
      Effect.gen(function* () {
        if (state.token && !options.verify) return state.token;
        const request = yield* encodeRequest(verifyTokenRequest, nothing);
        const { response, token } = yield* Effect.mapError(sendAuthenticated(request), (failure) =>
          failure === 'MaxAttemptsExceeded' ? 'ServerUnavailable' : failure,
        );
        if (response.status.code === 204) return token;
        dropToken(token);
        return yield* Effect.fail('TokenExpired' as const);
      }),
    login: (userName, password) => signIn({ userName, password }),
    credentials: Effect.sync(() => state.credentials),
    rememberCredentials: (credentials) => Effect.sync(() => setState({ credentials })),
    allowRefusedCredentials: Effect.sync(() => setState({ refusedCredentials: undefined })),
    useServers: (next) => Effect.sync(() => setState({ servers: next })),
    signOut: Effect.sync(() => {
      const { signIn: running, signOutCount } = state;
      setState({ credentials: undefined, token: undefined, signIn: undefined, signOutCount: signOutCount + 1 });
      running?.fiber.interruptUnsafe(); // immediately, so that the sign-in cannot store its token
    }),
  };
};
