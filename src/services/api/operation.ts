import { type Codec, json, nothing } from '../../core/Codec';
import { defaultTimeout, type HttpRequest } from '../../core/HttpRequest';
import { describeResponse } from '../../core/HttpResponse';
import type { HttpService } from '../../core/HttpService';
import type { HttpServiceFailure } from '../../core/HttpServiceFailure';
import { JsonFailure } from '../../core/JsonFailure';
import type { FailureReason, RequestFailure } from '../../core/RequestFailure';
import { Effect, Result } from '../../effect';

export const toFailureReason = (failure: HttpServiceFailure): FailureReason => {
  if (failure === 'MaxAttemptsExceeded') return 'Unanswered';
  return failure === 'ServerUnavailable' ? 'NotArrived' : 'SignedOut';
};

export const failureReasonFromStatus = (code: number): FailureReason => {
  if (code === 401 || code === 403) return 'Forbidden';
  if (code === 404 || code === 409 || code === 410) return 'Overtaken';
  return code >= 400 && code < 500 ? 'Refused' : 'Broken';
};

interface Options<P extends readonly unknown[], B, A> {
  readonly body?: Codec<B>;
  /** Codec for the body of a successful response. Without it, any body except an HTML page is accepted and ignored. */
  readonly responseCodec?: Codec<A>;
  /** How long one attempt may take, in milliseconds. */
  readonly timeout?: number;
  /**
   * Whether to send the request only once, because a retry could take effect twice or undo newer changes. Required for
   * POST requests. `false` is only safe for queries, and for requests whose duplicates the service ignores.
   */
  readonly once?: boolean;
  /**
   * Checks whether a command took effect although no response confirms it. Called if all responses were lost, or if a
   * retry was rejected with `rejectedStatus`: the first attempt may have worked, or a colleague may have acted first.
   */
  readonly hasSucceeded?: (
    rejectedStatus: number | undefined,
    http: HttpService,
    ...args: P
  ) => Effect.Effect<boolean, RequestFailure>;
  /** The request contains user input, which is stored on the device before it is sent. */
  readonly hasUserInput?: true;
  /** Accepts every 2xx status, not only 200 and 204. */
  readonly any2xx?: true;
  /** Sends the request without a token, for users who cannot sign in. */
  readonly withoutToken?: true;
  /** Decoders by status code. They replace the usual ones for 200 and 204. */
  readonly decodersByStatus?: Readonly<Record<number, (body: unknown) => A | JsonFailure>>;
}
type OperationArguments<P extends readonly unknown[], B> = [B] extends [never] ? P : [...P, body: B];

const noBody = <A>() => nothing as unknown as Codec<A>;

/** Decodes an empty response body as undefined, an empty list or an empty map. Fails if the codec needs a value. */
const decodeBody =
  <A>(codec: Codec<A>) =>
  (body: unknown) =>
    codec.read((body ?? '') !== '' ? body : codec.typeName === 'Map' ? {} : undefined);

/** `hasSucceeded` for commands that end or delete something. If a retry gets a 404, the first attempt has worked. */
export const isNotFound = (rejectedStatus: number | undefined) => Effect.succeed(rejectedStatus === 404);

/** Defines an operation of the server API. Callers pass the arguments of `path`, then the body if there is one. */
export const defineOperation = <M extends HttpRequest['method'], P extends readonly unknown[], B = never, A = void>(
  method: M,
  path: (...args: P) => string,
  ...[options = {}]: M extends 'POST' ? [Options<P, B, A> & { readonly once: boolean }] : [Options<P, B, A>?]
) => {
  const {
    body,
    responseCodec = noBody(),
    timeout = defaultTimeout,
    once,
    hasSucceeded,
    hasUserInput,
    any2xx,
    withoutToken,
    decodersByStatus,
  } = options;
  const decodeResponse = decodeBody(responseCodec);
  const decoders = decodersByStatus ?? { 200: decodeResponse, 204: decodeResponse };

  return (http: HttpService, saveDrafts = Effect.void) =>
    (...given: OperationArguments<P, B>): Effect.Effect<A, RequestFailure> =>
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
        /** Fails with `failure`, unless `hasSucceeded` finds that the command took effect. */
        const failUnlessSucceeded = (failure: RequestFailure, rejectedStatus?: number) =>
          Effect.gen(function* () {
            const done =
              hasSucceeded && (yield* Effect.orElseSucceed(hasSucceeded(rejectedStatus, http, ...args), () => false));
            return done ? (undefined as A) : yield* Effect.fail(failure);
          });

        if (hasUserInput) yield* saveDrafts;
        const send = withoutToken ? http.unauthenticatedRequest : http.request;
        const result = yield* Effect.result(send(request, body ?? noBody(), json));
        if (Result.isFailure(result)) {
          const prefix = decodersByStatus ? 'HttpRequest failed' : 'HttpService failed to perform request due to';
          const reason = toFailureReason(result.failure);
          const failure = {
            // A GET request can safely be repeated, so it does not matter whether the request has arrived.
            reason: method === 'GET' && reason === 'Unanswered' ? 'NotArrived' : reason,
            message: `${prefix}: ${result.failure}`,
          };
          return yield* failure.reason === 'Unanswered' ? failUnlessSucceeded(failure) : Effect.fail(failure);
        }
        const response = result.success;
        const { code, kind } = response.status;
        const responseBody = yield* Effect.orDie(response.body);
        // An HTML page comes from a proxy, not from the service, which may not have received the request.
        const isPage = kind === 'Success' && typeof responseBody === 'string' && /^\s*</.test(responseBody);
        const decode = decoders[code] ?? (any2xx && kind === 'Success' ? decodeResponse : undefined);
        if (!decode || isPage) {
          const failure = {
            reason: failureReasonFromStatus(code),
            message: `Unexpected response: ${describeResponse(response)}`,
          };
          return yield* response.isRepeat
            ? failUnlessSucceeded({ ...failure, isRepeat: true }, code)
            : Effect.fail(failure);
        }
        const value = decode(responseBody);
        return value instanceof JsonFailure
          ? yield* Effect.fail({ reason: 'Broken' as const, message: value.safeMessage })
          : value;
      });
};

type OperationTable = Readonly<Record<string, (http: HttpService, saveDrafts: Effect.Effect<void>) => unknown>>;
export type Operations<T extends OperationTable> = { readonly [K in keyof T]: ReturnType<T[K]> };

/** Connects a table of operations to the HTTP service, so that they can be called. */
export const connectOperations = <T extends OperationTable>(
  table: T,
  http: HttpService,
  saveDrafts: Effect.Effect<void>,
) => Object.fromEntries(Object.entries(table).map(([name, make]) => [name, make(http, saveDrafts)])) as Operations<T>;
