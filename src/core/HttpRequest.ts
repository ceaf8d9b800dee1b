import type { Codec, Json } from './Codec';
import { JsonFailure } from './JsonFailure';

export type HttpHeader = readonly [name: string, value: string];

export interface HttpRequest<B = never> {
  /** May include a query string. Encode inserted values with `encodeSegment`, except UUIDs and numbers. */
  readonly path: string;
  readonly method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  readonly query: readonly HttpHeader[];
  readonly headers: readonly HttpHeader[];
  readonly body?: B;
  /** How long one attempt may take, in milliseconds. */
  readonly timeout: number;
  /** Disables retries after a timeout or a lost connection, since the server may have processed the first attempt. */
  readonly once?: true;
}

export const defaultTimeout = 3_000;

/** Encodes a path segment. Replaces lone surrogates (halves of an emoji), since `encodeURIComponent` rejects them. */
export const encodeSegment = (text: string) => encodeURIComponent(text.replace(/[\ud800-\udfff]/gu, '\ufffd'));

/** Whether a path has "." or ".." segments. Browsers resolve them, even if encoded, and request another path. */
export const hasDotSegment = (path: string) => /(^|\/)(\.|%2e){1,2}([/?]|$)/i.test(path);

export const get = (path: string): HttpRequest => ({
  path,
  method: 'GET',
  query: [],
  headers: [],
  timeout: defaultTimeout,
});
export const post = <B>(path: string, body: B): HttpRequest<B> => ({ ...get(path), method: 'POST', body });

/** Sets headers, replacing those with the same names regardless of case. */
const withHeaders = <B>(request: HttpRequest<B>, headers: readonly HttpHeader[]): HttpRequest<B> => {
  const names = new Set(headers.map(([name]) => name.toLowerCase()));
  return { ...request, headers: [...request.headers.filter(([name]) => !names.has(name.toLowerCase())), ...headers] };
};

export const tokenHeader = (token: string): HttpHeader => ['Authorization', `srp6a token=${token}`];

export const withToken = <B>(request: HttpRequest<B>, token: string): HttpRequest<B> => ({
  ...request,
  headers: [...request.headers, tokenHeader(token)],
});

export const withProtocolVersion = <B>(request: HttpRequest<B>, version: number) =>
  withHeaders(request, [['x-quelvan-protocol-version', String(version)]]);

export const withJsonBody = <B>(request: HttpRequest<B>, codec: Codec<B>): HttpRequest<Json> | JsonFailure => {
  const { body, ...rest } = request;
  const headers: readonly HttpHeader[] = [...request.headers, ['Content-Type', 'application/json; charset=utf-8']];
  if (body === undefined) return { ...rest, headers };
  const json = codec.write(body);
  return json instanceof JsonFailure ? json : { ...rest, headers, body: json };
};
