import ReactNativeBlobUtil, { type ReactNativeBlobUtilResponseInfo } from 'react-native-blob-util';
import { Effect } from '../effect';
import { attempt } from './attempt';
import { ExchangeFailure, type Transfer } from './HttpExchange';

/** Fails if the file is shorter than announced: if an iPhone's storage is full, the library reports no error. */
const checkSize = (path: string, { headers = {} }: ReactNativeBlobUtilResponseInfo) =>
  attempt(async () => {
    if (headers['Content-Encoding']) return; // the announced size is that of the compressed file
    const { size } = await ReactNativeBlobUtil.fs.stat(path);
    if (size < Number(headers['Content-Length'])) throw new Error('The file cannot be stored');
  });

/** Saves the response body to a file, whatever the response status. */
export const download = ({ url, headers, path }: Transfer & { readonly path: string }) =>
  Effect.callback<ReactNativeBlobUtilResponseInfo, ExchangeFailure>((resume) => {
    const task = ReactNativeBlobUtil.config({ path, overwrite: true }).fetch('GET', url, Object.fromEntries(headers));
    task.then(
      (answer) => resume(Effect.succeed(answer.info())),
      ({ message }) => resume(Effect.fail(new ExchangeFailure('network', message))),
    );
    return Effect.sync(() => {
      task.cancel();
    });
  }).pipe(Effect.tap((response) => checkSize(path, response)));
