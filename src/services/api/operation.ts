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
  /** What a success holds. Without it any body but a page is accepted, and the operation yields nothing. */
  readonly answer?: Codec<A>;
  readonly timeout?: number;
  /**
   * Never sent twice, since the first one may have arrived: for what would count twice, or undo newer changes. Each
   * POST has to say it; one that only asks, or that the service takes only once by its id, may be repeated.
   */
  readonly once?: boolean;
  /**
   * Tells whether a command was done although no answer says so: the last one was lost, or a repeat was refused with
   * this status, since the first had arrived or somebody else was quicker.
   */
  readonly isDone?: (
    refusal: number | undefined,
    http: HttpService,
    ...args: P
  ) => Effect.Effect<boolean, RequestFailure>;
  /** What somebody has written, which the phone keeps first. */
  readonly written?: true;
  /** Any 2xx is a success, not just 200 and 204. */
  readonly any2xx?: true;
  /** For those who cannot sign in. */
  readonly withoutToken?: true;
  /** What each status means, where it is not simply 200 and 204 for a success. */
  readonly statuses?: Readonly<Record<number, (body: unknown) => A | JsonFailure>>;
}
type Given<P extends readonly unknown[], B> = [B] extends [never] ? P : [...P, body: B];

const none = <A>() => nothing as unknown as Codec<A>;

/** An answer without content: an optional value, a list or a map is empty then; anything else is missing. */
const absent = <A>(answer: Codec<A>) => answer.read(answer.typeName === 'Map' ? {} : undefined);

/** For commands that end something: what is gone when they are repeated has ended. */
export const isGone = (refusal: number | undefined) => Effect.succeed(refusal === 404);

/** One operation of the server API: a row of a table. It takes what its path needs, then its body. */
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
        /** What cannot be found out stays a failure. */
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
            reason: method === 'GET' && reason === 'Unanswered' ? 'NotArrived' : reason, // it would have changed nothing
            message: `${prefix}: ${sent.failure}`,
          };
          return yield* failure.reason === 'Unanswered' ? unlessDone(failure) : Effect.fail(failure);
        }
        const response = sent.success;
        const { code, kind } = response.status;
        const answered = yield* Effect.orDie(response.body);
        // A page is a proxy's, and the service may have heard nothing.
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

/** The operations of a table, ready to be called. */
export const operationsOf = <T extends Table>(table: T, http: HttpService, keepNow: Effect.Effect<void>) =>
  Object.fromEntries(Object.entries(table).map(([name, make]) => [name, make(http, keepNow)])) as Operations<T>;
