import { Effect } from '../effect';
import { makeUploadBody } from './Files';
import { ExchangeFailure, type Progress, send, type TextResponse, type Transfer, toTextResponse } from './HttpExchange';

export { download } from './download';

interface Upload extends Transfer {
  readonly uri: string;
  readonly onProgress?: Progress;
}

/** Uploads a picked file. */
export const upload = ({ url, headers, uri, onProgress }: Upload): Effect.Effect<TextResponse, ExchangeFailure> =>
  makeUploadBody(uri).pipe(
    Effect.mapError(({ message }) => new ExchangeFailure('gone', message)),
    Effect.flatMap((body) => send({ url, method: 'POST', headers, body, onSent: onProgress })),
    Effect.map(toTextResponse),
  );
