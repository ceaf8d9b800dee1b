import { Effect } from '../effect';
import { writeBlob } from './Files';
import { type ExchangeFailure, send, type Transfer, toTransferFailure } from './HttpExchange';

/** Saves the body of a response to a file, whatever its status. */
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
