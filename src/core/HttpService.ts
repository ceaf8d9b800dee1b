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

export type SignedIn = Omit<UserLoginSuccess, 'token'>;
/** The credentials for signing in again, with the ids of their user. */
interface KnownCredentials extends Credentials, SignedIn {}
/** An access token, which only the server that issued it accepts. */
export interface Token {
  readonly server: HttpServer;
  readonly text: string;
}

interface RunningSignIn extends Credentials {
  readonly fiber: Fiber.Fiber<SignedIn, HttpServiceFailure>;
}
interface State {
  readonly servers: readonly HttpServer[];
  /** The servers in round-robin order, the next one first. Filled from `servers` on first use. */
  readonly queue?: readonly HttpServer[] | undefined;
  readonly credentials?: KnownCredentials | undefined;
  /** Refused credentials. They are not sent again, since further failures could lock the account. */
  readonly refused?: KnownCredentials | undefined;
  /** Whether a sign-in has succeeded since the known credentials were last refused. */
  readonly hasSucceeded?: boolean;
  readonly token?: Token | undefined;
  readonly signIn?: RunningSignIn | undefined;
  /** Incremented by each sign-out. Requests that started before it must not store or send anything more. */
  readonly session: number;
}

const maxAttempts = 3;
const maxRenewals = 3;
/** If an endpoint fails repeatedly within this time (ms), only its first failure casts doubt on the connection. */
const failureWindowMs = 60_000;
const protocolVersion = 2;
const verifyTokenRequest = get('/auth/token/verify');

type ResponseEffect<B> = Effect.Effect<HttpResponse<B>, HttpServiceFailure>;

/** The client of the service's API. Handles server rotation, sign-in, token renewal and retries. */
export interface HttpService {
  /** Succeeds with any status except 412, which means an expired token. The caller interprets the status. */
  readonly request: <A, B>(request: HttpRequest<A>, body: Codec<A>, answer: Codec<B>) => ResponseEffect<B>;
  readonly unauthenticatedRequest: <A, B>(
    request: HttpRequest<A>,
    body: Codec<A>,
    answer: Codec<B>,
  ) => ResponseEffect<B>;
  /** Returns a token for file transfers and the push connection. `verify` first checks it with the server. */
  readonly token: (options: { readonly verify: boolean }) => Effect.Effect<Token, HttpServiceFailure>;
  /** Signs in without remembering the credentials. The caller does that afterwards with `rememberCredentials`. */
  readonly login: (userName: string, password: Redacted.Redacted) => Effect.Effect<SignedIn, HttpServiceFailure>;
  readonly credentials: Effect.Effect<KnownCredentials | undefined>;
  readonly rememberCredentials: (credentials: KnownCredentials) => Effect.Effect<void>;
  /** Allows refused credentials to be sent once more. */
  readonly retryCredentials: Effect.Effect<void>;
  /** Publishes the send time (Unix ms) of a request without a response: the push connection may be lost too. */
  readonly lostRequestTimes: Source<number>;
  readonly useServers: (servers: readonly HttpServer[]) => Effect.Effect<void>;
  readonly signOut: Effect.Effect<void>;
}

export const makeHttpService = (servers: readonly HttpServer[], send: Factory.Send = Factory.send): HttpService => {
  let state: State = { servers, session: 0 };
  const setState = (fields: Partial<State>) => {
    state = { ...state, ...fields };
  };

  const nextServer = (): HttpServer | undefined => {
    const [head, ...tail] = state.queue ?? state.servers;
    if (head) setState({ queue: [...tail, head] });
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
          setState({ token: { server, text }, hasSucceeded: true });
          return signedIn;
        }
        if (answer.failure === 'InvalidCredentials') {
          const { credentials, hasSucceeded } = state;
          const isKnown = credentials && areSameCredentials(credentials, login);
          // After a broken connection, phones and browsers may resend the last step of a sign-in, which the server then
          // rejects. So credentials that have worked before count as refused only after two rejections.
          if (isKnown && hasSucceeded) {
            setState({ hasSucceeded: false });
            triedServers.clear();
            continue;
          }
          if (isKnown) setState({ refused: credentials });
          return yield* Effect.fail(answer.failure);
        }
      }
      return yield* Effect.fail('ServerUnavailable' as const);
    }).pipe(
      Effect.catchDefect((defect) => {
        Logger.error('The sign-in broke off', defect);
        return Effect.fail('ServerUnavailable' as const);
      }),
    );

  /** Waits for the result of a running sign-in. Fails with 'NoCredentials' if a sign-out interrupts the sign-in. */
  const waitForSignIn = ({ fiber }: RunningSignIn): Effect.Effect<SignedIn, HttpServiceFailure> =>
    Effect.flatMap(Fiber.await(fiber), (exit) =>
      Exit.isSuccess(exit)
        ? Effect.succeed(exit.value)
        : Effect.fail(Option.getOrElse(Exit.findErrorOption(exit), () => 'NoCredentials' as const)),
    );

  /**
   * Signs in, one sign-in at a time. Callers with the same credentials share its result. The sign-in runs on its own
   * fiber, so that it continues when one of the callers is interrupted.
   */
  const signIn = (login: Credentials): Effect.Effect<SignedIn, HttpServiceFailure> =>
    Effect.suspend(() => {
      const { signIn: running, session } = state;
      if (running && areSameCredentials(running, login)) return waitForSignIn(running);
      if (running) {
        const next = Effect.suspend(() =>
          state.session === session ? signIn(login) : Effect.fail('NoCredentials' as const),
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

  const unanswered = makeTopic<number>();
  /** When the last request without a response was sent (Unix ms), by endpoint. */
  const lastFailureTimes = new Map<string, number>();
  /** Identifies the endpoint of a request: the server, the method, and the path without ids. */
  const getEndpoint = ({ method, path }: HttpRequest<Json>, { hostName }: HttpServer) =>
    `${hostName} ${method} ${path.replace(/[0-9a-f-]{36}/g, '')}`;
  /**
   * Whether a missing response casts doubt on the connection. If one endpoint keeps failing, only that endpoint may be
   * broken, and signing in again each time would not help.
   */
  const isNewFailure = (endpoint: string, sentAt: number) => {
    const before = lastFailureTimes.get(endpoint);
    lastFailureTimes.set(endpoint, sentAt);
    return before === undefined || sentAt - before > failureWindowMs;
  };

  const encodeRequest = <A>(request: HttpRequest<A>, body: Codec<A>) =>
    Effect.suspend(() => {
      const json = hasDotSegment(request.path) ? new JsonFailure('".." in the path') : withJsonBody(request, body);
      if (!(json instanceof JsonFailure)) return Effect.succeed(json);
      Logger.error('Error when performing request', request.method, request.path, json.safeMessage);
      return Effect.fail('MaxAttemptsExceeded' as const);
    });

  const sendAuthenticated = (request: HttpRequest<Json>) =>
    Effect.gen(function* () {
      const { session, credentials: own } = state;
      const sentAt = yield* Clock.currentTimeMillis;
      let attempts = 0;
      let renewals = 0;
      let mayHaveArrived = false;
      const getLostReason = (): HttpServiceFailure => (mayHaveArrived ? 'MaxAttemptsExceeded' : 'ServerUnavailable');
      while (state.session === session) {
        const { token, credentials, refused, signIn: running } = state;
        if (!token) {
          if (!credentials) break;
          if (running && !areSameCredentials(running, credentials)) {
            yield* Fiber.await(running.fiber); // the token of that sign-in can be used
            continue;
          }
          if (credentials === refused) return yield* Effect.fail('InvalidCredentials' as const);
          yield* Effect.mapError(signIn(credentials), (failure) =>
            failure === 'ServerUnavailable' ? getLostReason() : failure,
          );
          continue;
        }
        const sent = withProtocolVersion(withToken(request, token.text), protocolVersion);
        const answer = yield* Effect.result(send(token.server, sent));
        const endpoint = getEndpoint(request, token.server);
        if (state.session !== session) {
          attempts++; // the user has signed out, so the response is discarded
          break;
        }
        if (Result.isFailure(answer)) {
          const { method, path } = request;
          Logger.error('Error when performing request', token.server, method, path, answer.failure.message);
          attempts++;
          mayHaveArrived ||= !answer.failure.isUnsent;
          if (attempts < maxAttempts && !request.once) continue;
          if (path === verifyTokenRequest.path || isNewFailure(endpoint, sentAt)) {
            if (!request.once) dropToken(token); // the next sign-in uses the next server
            unanswered.publish(sentAt);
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
      // A request sent before the sign-out may have succeeded. 'MaxAttemptsExceeded' makes the caller check that, which
      // must not happen once another user has signed in.
      const isMine = !state.credentials || state.credentials.userId === own?.userId;
      return yield* Effect.fail(attempts > 0 && isMine ? ('MaxAttemptsExceeded' as const) : ('NoCredentials' as const));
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
    lostRequestTimes: unanswered.source,
    request: (request, body, answer) =>
      encodeRequest(request, body).pipe(
        Effect.flatMap(sendAuthenticated),
        Effect.map(({ response }) => readBody(response, answer)),
      ),
    unauthenticatedRequest: (request, body, answer) =>
      encodeRequest(request, body).pipe(
        Effect.flatMap(sendUnauthenticated),
        Effect.map((response) => readBody(response, answer)),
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
    retryCredentials: Effect.sync(() => setState({ refused: undefined })),
    useServers: (next) => Effect.sync(() => setState({ servers: next, queue: undefined })),
    signOut: Effect.sync(() => {
      const { signIn: running, session } = state;
      setState({ credentials: undefined, token: undefined, signIn: undefined, session: session + 1 });
      running?.fiber.interruptUnsafe(); // at once, or the sign-in could still store its token
    }),
  };
};
