import { Deferred, Effect, Exit, Option, Redacted, Result } from '../effect';
import { type Codec, type Json, nothing } from './Codec';
import { get, type HttpRequest, withJsonBody, withProtocolVersion, withToken } from './HttpRequest';
import * as Factory from './HttpRequestFactory';
import { type HttpResponse, readBody } from './HttpResponse';
import type { HttpServer } from './HttpServer';
import type { HttpServiceFailure } from './HttpServiceFailure';
import { JsonFailure } from './JsonFailure';
import { Logger } from './Logger';
import { srpLogin, type UserLoginSuccess } from './srpLogin';

export type SignedIn = Omit<UserLoginSuccess, 'token'>;
export interface Credentials extends SignedIn {
  readonly userName: string;
  readonly password: Redacted.Redacted;
}
/** A token is only good for the server that issued it. */
export interface Token {
  readonly server: HttpServer;
  readonly text: string;
}

interface SignIn {
  readonly userName: string;
  readonly password: Redacted.Redacted;
  readonly result: Deferred.Deferred<SignedIn, HttpServiceFailure>;
}
interface State {
  readonly servers: readonly HttpServer[];
  /** The servers in rotation, the next one first. Filled from `servers` at first use. */
  readonly queue?: readonly HttpServer[] | undefined;
  readonly credentials?: Credentials | undefined;
  /** The stored credentials were refused, and asking again would only lock the account. */
  readonly refused?: boolean;
  readonly token?: Token | undefined;
  readonly signIn?: SignIn | undefined;
  /** Raised by every sign-out: whoever began before it must neither store nor send anything more. */
  readonly session: number;
}

const maxAttempts = 3;
const maxRenewals = 3;
const protocolVersion = 2;

type Answer<B> = Effect.Effect<HttpResponse<B>, HttpServiceFailure>;

/** The one way to the service's servers: rotation, sign-in, token renewal and repeats. */
export interface HttpService {
  /** Any status but 412 is an answer: what it means is the caller's business. */
  readonly request: <A, B>(request: HttpRequest<A>, body: Codec<A>, answer: Codec<B>) => Answer<B>;
  readonly unauthenticatedRequest: <A, B>(request: HttpRequest<A>, body: Codec<A>, answer: Codec<B>) => Answer<B>;
  /** For those who talk to the server by other means than requests. */
  readonly token: (options: { readonly verify: boolean }) => Effect.Effect<Token, HttpServiceFailure>;
  /** Does not store the credentials: `rememberCredentials` does, once the caller is content. */
  readonly login: (userName: string, password: Redacted.Redacted) => Effect.Effect<SignedIn, HttpServiceFailure>;
  readonly credentials: Effect.Effect<Credentials | undefined>;
  readonly rememberCredentials: (credentials: Credentials) => Effect.Effect<void>;
  /** Refused credentials may be tried once more. */
  readonly retryCredentials: Effect.Effect<void>;
  readonly useServers: (servers: readonly HttpServer[]) => Effect.Effect<void>;
  readonly signOut: Effect.Effect<void>;
}

export const makeHttpService = (servers: readonly HttpServer[], send: Factory.Send = Factory.send): HttpService => {
  let state: State = { servers, session: 0 };
  const change = (fields: Partial<State>) => {
    state = { ...state, ...fields };
  };

  const nextServer = (): HttpServer | undefined => {
    const [head, ...tail] = state.queue ?? state.servers;
    if (head) change({ queue: [...tail, head] });
    return head;
  };
  const drop = (token: Token) => {
    if (state.token === token) change({ token: undefined });
  };

  const loginOnServers = (userName: string, password: Redacted.Redacted) =>
    Effect.gen(function* () {
      const first = nextServer();
      let server = first;
      while (server) {
        const answer = yield* Effect.result(srpLogin(send, server, userName, password));
        if (Result.isSuccess(answer)) return { server, answer: answer.success };
        if (answer.failure === 'InvalidCredentials') return yield* Effect.fail(answer.failure);
        const next = nextServer();
        server = next === first ? undefined : next;
      }
      return yield* Effect.fail('ServerUnavailable' as const);
    });

  const samePassword = (a: Redacted.Redacted, b: Redacted.Redacted) => Redacted.value(a) === Redacted.value(b);

  /**
   * One sign-in runs at a time, on a fiber of its own, so that a caller who gives up takes nobody else along.
   * Others with the same credentials share its result.
   */
  const signIn = (userName: string, password: Redacted.Redacted): Effect.Effect<SignedIn, HttpServiceFailure> =>
    Effect.suspend(() => {
      const running = state.signIn;
      if (running) {
        const result = Deferred.await(running.result);
        const same = running.userName === userName && samePassword(running.password, password);
        return same ? result : Effect.andThen(Effect.exit(result), signIn(userName, password));
      }
      const mine: SignIn = { userName, password, result: Deferred.makeUnsafe() };
      change({ signIn: mine, token: undefined });
      const run = Effect.onExit(loginOnServers(userName, password), (exit) =>
        Effect.suspend(() => {
          if (state.signIn !== mine) return Effect.void; // signed out meanwhile, and the waiters know
          change({ signIn: undefined });
          if (Exit.isSuccess(exit)) {
            const { server, answer } = exit.value;
            const { token: text, ...signedIn } = answer;
            change({ token: { server, text } });
            return Deferred.succeed(mine.result, signedIn);
          }
          const failure = Exit.findErrorOption(exit).pipe(Option.getOrElse(() => 'ServerUnavailable' as const));
          const { credentials } = state;
          const refused = failure === 'InvalidCredentials' && credentials?.userName === userName;
          if (refused && samePassword(credentials.password, password)) change({ refused });
          return Deferred.fail(mine.result, failure);
        }),
      );
      return Effect.andThen(Effect.forkDetach(run), Deferred.await(mine.result));
    });

  const encoded = <A>(request: HttpRequest<A>, body: Codec<A>) =>
    Effect.suspend(() => {
      const json = withJsonBody(request, body);
      if (!(json instanceof JsonFailure)) return Effect.succeed(json);
      Logger.error('Error when performing request', request.method, request.path, json);
      return Effect.fail('MaxAttemptsExceeded' as const);
    });

  const authenticated = (request: HttpRequest<Json>) =>
    Effect.gen(function* () {
      const { session } = state;
      let attempts = 0;
      let renewals = 0;
      while (state.session === session) {
        const { token, credentials, refused } = state;
        if (!token) {
          if (!credentials) break;
          if (refused) return yield* Effect.fail('InvalidCredentials' as const);
          yield* signIn(credentials.userName, credentials.password);
          continue;
        }
        const sent = withProtocolVersion(withToken(request, token.text), protocolVersion);
        const answer = yield* Effect.result(send(token.server, sent));
        if (Result.isFailure(answer)) {
          const { method, path } = request;
          Logger.error('Error when performing request', token.server, method, path, answer.failure.message);
          attempts++;
          if (attempts === maxAttempts) drop(token); // the next sign-in takes the next server
          if (attempts === maxAttempts || request.once) return yield* Effect.fail('MaxAttemptsExceeded' as const);
        } else if (answer.success.status.code === 412) {
          Logger.info('Token has expired, refreshing new token', token.server, request.method, request.path);
          drop(token);
          renewals++;
          if (renewals > maxRenewals) return yield* Effect.fail('TokenExpired' as const);
        } else {
          return { response: answer.success, token };
        }
      }
      return yield* Effect.fail('NoCredentials' as const);
    });

  const unauthenticated = (request: HttpRequest<Json>) =>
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
    request: (request, body, answer) =>
      encoded(request, body).pipe(
        Effect.flatMap(authenticated),
        Effect.map(({ response }) => readBody(response, answer)),
      ),
    unauthenticatedRequest: (request, body, answer) =>
      encoded(request, body).pipe(
        Effect.flatMap(unauthenticated),
        Effect.map((response) => readBody(response, answer)),
      ),
    token: ({ verify }) =>
      Effect.gen(function* () {
        if (state.token && !verify) return state.token;
        const request = yield* encoded(get('/auth/token/verify'), nothing);
        const { response, token } = yield* authenticated(request);
        if (response.status.code === 204) return token;
        drop(token);
        return yield* Effect.fail('TokenExpired' as const);
      }),
    login: (userName, password) =>
      Effect.suspend(() => {
        change({ refused: false });
        return signIn(userName, password);
      }),
    credentials: Effect.sync(() => state.credentials),
    rememberCredentials: (credentials) => Effect.sync(() => change({ credentials, refused: false })),
    retryCredentials: Effect.sync(() => change({ refused: false })),
    useServers: (next) => Effect.sync(() => change({ servers: next, queue: undefined })),
    signOut: Effect.suspend(() => {
      const { signIn: running, session } = state;
      change({ credentials: undefined, token: undefined, signIn: undefined, session: session + 1 });
      return running ? Deferred.fail(running.result, 'NoCredentials') : Effect.void;
    }),
  };
};
