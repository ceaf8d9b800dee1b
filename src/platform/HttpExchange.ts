import { Effect } from '../effect';
import { isOffline } from './Network';

/** 'gone': the file to upload no longer exists. 'offline': the request cannot have been sent. */
type Reason = 'timeout' | 'network' | 'offline' | 'gone';

/** No usable response was received. */
export class ExchangeFailure extends Error {
  readonly reason: Reason;
  constructor(reason: Reason, message: string) {
    super(message);
    this.reason = reason;
  }
}

type Headers = ReadonlyArray<readonly [string, string]>;
type Progress = (done: number, total: number) => void;

interface SendOptions {
  readonly url: string;
  readonly method: string;
  readonly headers: Headers;
  /** A string, or a file as returned by `makeUploadBody`. */
  readonly body?: unknown;
  readonly responseType?: 'blob';
  readonly onSent?: Progress | undefined;
  readonly onReceived?: Progress | undefined;
}

/** Sends a request and waits for the complete response. An interruption aborts the request. */
export const send = ({ url, method, headers, body, responseType, onSent, onReceived }: SendOptions) =>
  Effect.callback<XMLHttpRequest, ExchangeFailure>((resume) => {
    const wasOffline = isOffline();
    const fail = (message: string) =>
      resume(Effect.fail(new ExchangeFailure(wasOffline && isOffline() ? 'offline' : 'network', message)));
    const xhr = new XMLHttpRequest();
    xhr.onload = () => (xhr.status === 0 ? fail('The server did not respond') : resume(Effect.succeed(xhr)));
    // On phones, which have time limits of their own, `responseText` holds the reason for the failure.
    xhr.onerror = xhr.ontimeout = () => fail((responseType ? '' : xhr.responseText) || 'No connection to the server');
    if (onReceived) xhr.onprogress = ({ loaded, total }) => onReceived(loaded, total);
    if (onSent) xhr.upload.onprogress = ({ loaded, total }) => onSent(loaded, total);
    try {
      xhr.open(method, url);
      if (responseType) xhr.responseType = responseType;
      for (const [name, value] of headers) xhr.setRequestHeader(name, value);
      xhr.send(body as string);
    } catch {
      fail('Invalid URL or header'); // the exception may quote a token
    }
    return Effect.sync(() => xhr.abort());
  });

export interface TextResponse {
  readonly status: number;
  readonly text: string;
}
export const toTextResponse = ({ status, responseText }: XMLHttpRequest): TextResponse => ({
  status,
  text: responseText,
});

interface ExchangeOptions {
  readonly url: string;
  readonly method: string;
  readonly headers: Headers;
  readonly body?: string;
  /** How long the whole exchange may take, in milliseconds. */
  readonly timeout: number;
}

export const exchange = ({ timeout, ...request }: ExchangeOptions): Effect.Effect<TextResponse, ExchangeFailure> =>
  send(request).pipe(
    Effect.map(toTextResponse),
    Effect.timeoutOrElse({
      duration: timeout,
      orElse: () => Effect.fail(new ExchangeFailure('timeout', `No response within ${timeout} ms`)),
    }),
  );

/** The options that uploads and downloads have in common. */
export interface Transfer {
  readonly url: string;
  readonly headers: Headers;
  readonly onProgress?: Progress;
}
