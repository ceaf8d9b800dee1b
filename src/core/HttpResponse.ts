import { Effect } from '../effect';
import type { Codec } from './Codec';
import * as HttpStatusCode from './HttpStatusCode';
import { JsonFailure } from './JsonFailure';

export interface HttpResponse<B> {
  readonly status: HttpStatusCode.HttpStatusCode;
  /** Parses the body only when this effect is run, since some callers need just the status. */
  readonly body: Effect.Effect<B, JsonFailure>;
  /** This is the response to a retry. The first attempt may have succeeded, although its response was lost. */
  readonly isRepeat?: true;
}

export const readBody = <B>(response: HttpResponse<unknown>, codec: Codec<B>): HttpResponse<B> => ({
  ...response,
  body: Effect.flatMap(response.body, (json) => {
    const value = codec.read(json);
    return value instanceof JsonFailure ? Effect.fail(value) : Effect.succeed(value);
  }),
});

/** Describes a response in error messages. Leaves out the body, which may hold data that must not be logged. */
export const describeResponse = ({ status }: HttpResponse<unknown>) =>
  `HttpResponse(${HttpStatusCode.show(status)},body)`;
