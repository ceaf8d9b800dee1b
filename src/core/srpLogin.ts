import { Clock, Effect, Redacted } from '../effect';
import * as BigIntPowers from '../platform/BigIntPowers';
import { randomBytes, sha256 } from '../platform/Random';
import { type Codec, record, type Type, text } from './Codec';
import { post, withJsonBody } from './HttpRequest';
import type { Send } from './HttpRequestFactory';
import * as HttpResponse from './HttpResponse';
import type { HttpServer } from './HttpServer';
import type { HttpServiceFailure } from './HttpServiceFailure';
import { idCodecOf } from './Id';
import { JsonFailure } from './JsonFailure';
import { Logger } from './Logger';
import { srpGroup } from './srpGroup';

const SRP6Step1Request = record('SRP6Step1Request', { userName: text, A: text });
const UserLoginStep2 = record('UserLoginStep2', { s: text, b: text });
const SRP6Step2Request = record('SRP6Step2Request', { M1: text, A: text });
export const UserLoginSuccess = record('UserLoginSuccess', {
  token: text,
  ccId: idCodecOf('CustomerConfig'),
  userId: idCodecOf('User'),
});
export type UserLoginSuccess = Type<typeof UserLoginSuccess>;

const parseHex = (hexadecimal: string) => BigInt(`0x${hexadecimal}`);
const toHex = (value: bigint) => value.toString(16);
const { N, g, k } = srpGroup;

type SignInFailure = Extract<HttpServiceFailure, 'InvalidCredentials' | 'ServerUnavailable'>;

/**
 * Signs in to one server with SRP-6a, a protocol that does not send the password. The server sends no proof of its
 * identity, so only its TLS certificate shows that it is genuine.
 */
export const srpLogin = (send: Send, server: HttpServer, userName: string, password: Redacted.Redacted) => {
  const logAndFail = (reason: SignInFailure, message: string, detail: unknown) =>
    Effect.suspend(() => {
      Logger.error(message, server, userName, detail);
      return Effect.fail(reason);
    });

  const sendStep = <A, B>(path: string, request: Codec<A>, body: A, responseCodec: Codec<B>, texts: StepMessages) =>
    Effect.gen(function* () {
      const json = withJsonBody(post(path, body), request);
      if (json instanceof JsonFailure)
        return yield* logAndFail('ServerUnavailable', texts.unanswered, json.safeMessage);
      const response = yield* Effect.catch(send(server, json), (failure) =>
        logAndFail('ServerUnavailable', texts.unanswered, failure.message),
      );
      const { code } = response.status;
      if (code === 401)
        return yield* logAndFail('InvalidCredentials', texts.refused, HttpResponse.describeResponse(response));
      if (code !== 200)
        return yield* logAndFail('ServerUnavailable', texts.unexpected, HttpResponse.describeResponse(response));
      return yield* Effect.catch(HttpResponse.readBody(response, responseCodec).body, (failure) =>
        logAndFail('ServerUnavailable', texts.unreadable, failure.safeMessage),
      );
    });

  return Effect.gen(function* () {
    const now = yield* Clock.currentTimeMillis;
    const a = parseHex(sha256(`${now}:${userName}:${randomBytes(16)}:${randomBytes(16)}`));
    const A = toHex(yield* BigIntPowers.modPow(g, a, N));
    const { s, b } = yield* sendStep('/auth/1', SRP6Step1Request, { userName, A }, UserLoginStep2, phase1);

    if (!/^[0-9a-f]+$/i.test(b))
      return yield* logAndFail('ServerUnavailable', phase1.unreadable, 'b is not a hexadecimal number');
    const B = parseHex(b);
    const u = parseHex(sha256(A + toHex(B)));
    if (B % N === 0n || u === 0n)
      return yield* logAndFail('ServerUnavailable', phase1.unreadable, 'b is an unsafe public key');

    const secret = sha256(`${userName}:${Redacted.value(password)}`);
    const x = yield* BigIntPowers.mod(parseHex(sha256((s + secret).toUpperCase())), N);
    const v = yield* BigIntPowers.modPow(g, x, N);
    const S = toHex(yield* BigIntPowers.modPow(B - k * v, a + u * x, N));
    const M1 = sha256(A + b + S);
    return yield* sendStep('/auth/2', SRP6Step2Request, { M1, A }, UserLoginSuccess, phase2);
  });
};

interface StepMessages {
  readonly unanswered: string;
  readonly refused: string;
  readonly unexpected: string;
  readonly unreadable: string;
}
const phase1: StepMessages = {
  unanswered: 'Failed to process srp 6a, phase 1 with server',
  refused: 'Server did not respond with 200 OK to srp6a phase 1 request',
  unexpected: 'Server did not respond with 200 OK to srp6a phase 1 request',
  unreadable: 'Server replied with invalid response, expected UserLoginStep2',
};
const phase2: StepMessages = {
  unanswered: 'Server failed to reply to srp6a step2',
  refused: 'Server failed to authenticate request, user/pass may not be valid',
  unexpected: 'Server did not respond with 200 OK to srp6a phase 2 request',
  unreadable: 'Server replied with invalid response, expected UserLoginSuccess',
};
