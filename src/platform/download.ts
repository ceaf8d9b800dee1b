import ReactNativeBlobUtil from 'react-native-blob-util';
import { Effect } from '../effect';
import { ExchangeFailure, type Transfer } from './HttpExchange';

/** Saves the response body to a file, whatever the response status. */
export const download = ({ url, headers, path, onProgress }: Transfer & { readonly path: string }) =>
  Effect.callback<{ readonly status: number }, ExchangeFailure>((resume) => {
    const task = ReactNativeBlobUtil.config({ path, overwrite: true }).fetch('GET', url, Object.fromEntries(headers));
    if (onProgress) task.progress((received, total) => onProgress(Number(received), Number(total)));
    task.then(
      (answer) => resume(Effect.succeed({ status: answer.info().status })),
      ({ message }) => resume(Effect.fail(new ExchangeFailure('network', message))),
    );
    return Effect.sync(() => {
      task.cancel();
    });
  });
