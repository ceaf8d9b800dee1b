import { Effect } from '../effect';
import { uploadBody } from './Files';
import { type Answer, ExchangeFailure, send, type Transfer, textAnswer } from './HttpExchange';

export { download } from './download';

/** Uploads a picked file. There is no timeout; interrupt the effect to cancel. */
export const upload = ({
  url,
  headers,
  uri,
  onProgress,
}: Transfer & { readonly uri: string }): Effect.Effect<Answer, ExchangeFailure> =>
  uploadBody(uri).pipe(
    Effect.mapError(({ message }) => new ExchangeFailure('gone', message)),
    Effect.flatMap((body) => send({ url, method: 'POST', headers, body, onSent: onProgress })),
    Effect.map(textAnswer),
  );
