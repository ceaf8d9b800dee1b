import { Effect } from '../effect';
import { writeBlob } from './Files';
import { send, type Transfer } from './HttpExchange';

/** Saves the response body to a file, whatever the response status. Without a response, fails with `ExchangeFailure`. */
export const download = ({
  url,
  headers,
  path,
}: Transfer & { readonly path: string }): Effect.Effect<{ readonly status: number }, Error> =>
  send({ url, method: 'GET', headers, responseType: 'blob' }).pipe(
    Effect.flatMap(({ status, response }) => Effect.as(writeBlob(path, response), { status })),
  );
