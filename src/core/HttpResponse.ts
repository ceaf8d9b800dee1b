import { Effect } from '../effect';
import type { Codec } from './Codec';
import * as HttpStatusCode from './HttpStatusCode';
import { JsonFailure } from './JsonFailure';

export interface HttpResponse<B> {
  readonly status: HttpStatusCode.HttpStatusCode;
  /** Read only when somebody runs it: many callers look at the status alone. */
  readonly body: Effect.Effect<B, JsonFailure>;
  /** The request had been sent before, and that answer was lost: the server may have done it then. */
  readonly isRepeat?: true;
}

export const readBody = <B>(response: HttpResponse<unknown>, codec: Codec<B>): HttpResponse<B> => ({
  ...response,
  body: Effect.flatMap(response.body, (json) => {
    const value = codec.read(json);
    return value instanceof JsonFailure ? Effect.fail(value) : Effect.succeed(value);
  }),
});

/** For error texts. The body is not quoted: it may hold what no log should. */
export const show = ({ status }: HttpResponse<unknown>) => `HttpResponse(${HttpStatusCode.show(status)},body)`;
