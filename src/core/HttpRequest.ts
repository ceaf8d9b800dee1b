import type { Codec, Json } from './Codec';
import { JsonFailure } from './JsonFailure';

export type HttpHeader = readonly [name: string, value: string];

export interface HttpRequest<B = never> {
  /** It may end in a query. Whatever comes from outside is put in through `segment`. */
  readonly path: string;
  readonly method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  readonly query: readonly HttpHeader[];
  readonly headers: readonly HttpHeader[];
  readonly body?: B;
  /** Milliseconds that one exchange may take. */
  readonly timeout: number;
  /** Never sent again after a time-out or a broken connection, since the first one may have arrived. */
  readonly once?: true;
}

export const defaultTimeout = 3_000;

/** One segment of a path, whatever the text holds, half an emoji included. */
export const segment = (text: string) => encodeURIComponent(text.replace(/[\ud800-\udfff]/gu, '\ufffd'));

/** Whether it holds a "." or "..": browsers climb there, also when it is encoded, and would ask for something else. */
export const climbs = (path: string) => /(^|\/)(\.|%2e){1,2}([/?]|$)/i.test(path);

export const get = (path: string): HttpRequest => ({
  path,
  method: 'GET',
  query: [],
  headers: [],
  timeout: defaultTimeout,
});
export const post = <B>(path: string, body: B): HttpRequest<B> => ({ ...get(path), method: 'POST', body });

/** Replaces the headers of these names, in any case of letters. */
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
