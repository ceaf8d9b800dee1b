import { Effect } from '../effect';
import { makeUploadBody } from './Files';
import { ExchangeFailure, send, type TextResponse, type Transfer, toTextResponse } from './HttpExchange';

export { download } from './download';

/** Uploads a picked file. There is no timeout; interrupt the effect to cancel. */
export const upload = ({
  url,
  headers,
  uri,
  onProgress,
}: Transfer & { readonly uri: string }): Effect.Effect<TextResponse, ExchangeFailure> =>
  makeUploadBody(uri).pipe(
    Effect.mapError(({ message }) => new ExchangeFailure('gone', message)),
    Effect.flatMap((body) => send({ url, method: 'POST', headers, body, onSent: onProgress })),
    Effect.map(toTextResponse),
  );
