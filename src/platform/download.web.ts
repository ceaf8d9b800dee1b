import { Effect } from '../effect';
import { writeBlob } from './Files';
import { type ExchangeFailure, send, type Transfer, toTransferFailure } from './HttpExchange';

/** Saves the response body to a file, whatever the response status. */
export const download = ({
  url,
  headers,
  path,
  onProgress,
}: Transfer & { readonly path: string }): Effect.Effect<{ readonly status: number }, ExchangeFailure> =>
  send({ url, method: 'GET', headers, responseType: 'blob', onReceived: onProgress }).pipe(
    Effect.flatMap(({ status, response }) =>
      writeBlob(path, response).pipe(Effect.mapError(toTransferFailure), Effect.as({ status })),
    ),
  );
