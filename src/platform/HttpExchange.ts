import { Effect } from '../effect';
import { isOffline } from './Network';
import { isAndroid } from './Platform';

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

/**
 * How long a request may make no progress, in milliseconds. An upload can be silent for long: the system takes up to 2 MB
 * at once, and then may send only 5 kB/s.
 */
const maxSilenceMs = 600_000;

declare const performance: { readonly now: () => number };

type Headers = ReadonlyArray<readonly [string, string]>;
export type Progress = (sent: number, total: number) => void;

interface SendOptions {
  readonly url: string;
  readonly method: string;
  readonly headers: Headers;
  /** A string, or a file as returned by `makeUploadBody`. */
  readonly body?: unknown;
  readonly responseType?: 'blob';
  readonly onSent?: Progress | undefined;
}

/**
 * Sends a request and waits for the complete response. An interruption aborts the request. Fails if the request makes no
 * progress for ten minutes.
 */
export const send = ({ url, method, headers, body, responseType, onSent }: SendOptions) =>
  Effect.callback<XMLHttpRequest, ExchangeFailure>((resume) => {
    const wasOffline = isOffline();
    const fail = (message: string) =>
      resume(Effect.fail(new ExchangeFailure(wasOffline && isOffline() ? 'offline' : 'network', message)));
    const xhr = new XMLHttpRequest();
    xhr.onload = () => (xhr.status === 0 ? fail('The server did not respond') : resume(Effect.succeed(xhr)));
    // On phones, which have time limits of their own, `responseText` holds the reason for the failure.
    xhr.onerror = xhr.ontimeout = () => fail((responseType ? '' : xhr.responseText) || 'No connection to the server');
    const begin = performance.now();
    // Browsers count from the start of the request, so progress extends the timeout. iPhones count from the last progress.
    const extendTimeout = (extraMs = 0) => {
      xhr.timeout = performance.now() - begin + maxSilenceMs + extraMs;
    };
    if (!isAndroid) xhr.timeout = maxSilenceMs; // Android would limit the whole request, and has other limits for silence
    if (responseType) xhr.onprogress = () => extendTimeout();
    if (onSent) {
      xhr.upload.onprogress = ({ loaded, total }) => {
        // Some antivirus programs take the whole file at once, and then may send only 20 bytes per ms.
        extendTimeout(loaded === total ? total / 20 : 0);
        onSent(loaded, total);
      };
    }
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
}
