import { type Codec, json, nothing } from '../../core/Codec';
import { defaultTimeout, type HttpRequest } from '../../core/HttpRequest';
import { show } from '../../core/HttpResponse';
import type { HttpService } from '../../core/HttpService';
import type { HttpServiceFailure } from '../../core/HttpServiceFailure';
import { JsonFailure } from '../../core/JsonFailure';
import type { FailureReason, RequestFailure } from '../../core/RequestFailure';
import { Effect, Result } from '../../effect';

export const reasonOf = (failure: HttpServiceFailure): FailureReason => {
  if (failure === 'MaxAttemptsExceeded') return 'Unanswered';
  return failure === 'ServerUnavailable' ? 'NotArrived' : 'SignedOut';
};

export const reasonOfStatus = (code: number): FailureReason => {
  if (code === 401 || code === 403) return 'Forbidden';
  if (code === 404 || code === 409 || code === 410) return 'Overtaken';
  return code >= 400 && code < 500 ? 'Refused' : 'Broken';
};

interface Options<P extends readonly unknown[], B, A> {
  readonly body?: Codec<B>;
  /** Codec for the body of a successful response. Without it, any body except an HTML page is accepted and ignored. */
  readonly answer?: Codec<A>;
  readonly timeout?: number;
  /**
   * Whether to send the request only once, because a retry could take effect twice or undo newer changes. POST requests
   * must set it: `false` is only safe for queries, and if the service ignores duplicates by their id.
   */
  readonly once?: boolean;
  /**
   * Checks whether a command took effect although no response confirms it: either all responses were lost, or a retry
   * was rejected with the status `refusal` because the first attempt had worked or a colleague was faster.
   */
  readonly isDone?: (
    refusal: number | undefined,
    http: HttpService,
    ...args: P
  ) => Effect.Effect<boolean, RequestFailure>;
  /** The request contains user input, which is stored on the device before it is sent. */
  readonly written?: true;
  /** Accepts every 2xx status, not only 200 and 204. */
  readonly any2xx?: true;
  /** Sends the request without a token, for users who cannot sign in. */
  readonly withoutToken?: true;
  /** Decoders by status code, if statuses other than 200 and 204 are expected. */
  readonly statuses?: Readonly<Record<number, (body: unknown) => A | JsonFailure>>;
}
type Given<P extends readonly unknown[], B> = [B] extends [never] ? P : [...P, body: B];

const none = <A>() => nothing as unknown as Codec<A>;

/** Decodes a missing response body as undefined, an empty list or an empty map. Fails if the codec allows none. */
const absent = <A>(answer: Codec<A>) => answer.read(answer.typeName === 'Map' ? {} : undefined);

/** `isDone` for commands that end something: if a retry gets a 404, the first attempt has worked. */
export const isGone = (refusal: number | undefined) => Effect.succeed(refusal === 404);

/** Defines an operation of the server API. Callers pass the arguments of `path`, then the body if there is one. */
export const operation = <M extends HttpRequest['method'], P extends readonly unknown[], B = never, A = void>(
  method: M,
  path: (...args: P) => string,
  ...[options = {}]: M extends 'POST' ? [Options<P, B, A> & { readonly once: boolean }] : [Options<P, B, A>?]
) => {
  const {
    body,
    answer = none(),
    timeout = defaultTimeout,
    once,
    isDone,
    written,
    any2xx,
    withoutToken,
    statuses,
  } = options;
  const meanings = statuses ?? { 200: answer.read, 204: () => absent(answer) };

  return (http: HttpService, keepNow = Effect.void) =>
    (...given: Given<P, B>): Effect.Effect<A, RequestFailure> =>
      Effect.gen(function* () {
        const args = (body ? given.slice(0, -1) : given) as unknown as P;
        const request: HttpRequest<B> = {
          method,
          path: path(...args),
          query: [],
          headers: [],
          timeout,
          ...(body && { body: given[given.length - 1] as B }),
          ...(once && { once }),
        };
        /** Succeeds despite `failure` if the command took effect anyway. An unclear outcome remains a failure. */
        const unlessDone = (failure: RequestFailure, refusal?: number) =>
          Effect.gen(function* () {
            const done = isDone && (yield* Effect.orElseSucceed(isDone(refusal, http, ...args), () => false));
            return done ? (undefined as A) : yield* Effect.fail(failure);
          });

        if (written) yield* keepNow;
        const send = withoutToken ? http.unauthenticatedRequest : http.request;
        const sent = yield* Effect.result(send(request, body ?? none(), json));
        if (Result.isFailure(sent)) {
          const prefix = statuses ? 'HttpRequest failed' : 'HttpService failed to perform request due to';
          const reason = reasonOf(sent.failure);
          const failure = {
            reason: method === 'GET' && reason === 'Unanswered' ? 'NotArrived' : reason, // a GET changes nothing
            message: `${prefix}: ${sent.failure}`,
          };
          return yield* failure.reason === 'Unanswered' ? unlessDone(failure) : Effect.fail(failure);
        }
        const response = sent.success;
        const { code, kind } = response.status;
        const answered = yield* Effect.orDie(response.body);
        // An HTML page comes from a proxy. The request may not have reached the service.
        const isPage = kind === 'Success' && typeof answered === 'string' && /^\s*</.test(answered);
        const meaning = meanings[code] ?? (any2xx && kind === 'Success' ? answer.read : undefined);
        if (!meaning || isPage) {
          const failure = { reason: reasonOfStatus(code), message: `Unexpected response: ${show(response)}` };
          return yield* response.isRepeat ? unlessDone({ ...failure, isRepeat: true }, code) : Effect.fail(failure);
        }
        const value = meaning(answered);
        return value instanceof JsonFailure
          ? yield* Effect.fail({ reason: 'Broken' as const, message: value.place })
          : value;
      });
};

type Table = Readonly<Record<string, (http: HttpService, keepNow: Effect.Effect<void>) => unknown>>;
export type Operations<T extends Table> = { readonly [K in keyof T]: ReturnType<T[K]> };

/** Connects a table of operations to the HTTP service, so that they can be called. */
export const operationsOf = <T extends Table>(table: T, http: HttpService, keepNow: Effect.Effect<void>) =>
  Object.fromEntries(Object.entries(table).map(([name, make]) => [name, make(http, keepNow)])) as Operations<T>;
