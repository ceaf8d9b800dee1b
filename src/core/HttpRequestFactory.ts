import { Effect } from '../effect';
import { type ExchangeFailure, exchange } from '../platform/HttpExchange';
import type { Json } from './Codec';
import type { HttpRequest } from './HttpRequest';
import type { HttpResponse } from './HttpResponse';
import { type HttpServer, url } from './HttpServer';
import { fromCode } from './HttpStatusCode';
import { JsonFailure } from './JsonFailure';
import { Logger } from './Logger';
import { parseJson } from './parseJson';

/** No response was received. `message` contains the address. */
export interface TransportFailure {
  readonly message: string;
  /** Whether the request was certainly not sent, because the device was offline. */
  readonly isUnsent?: boolean;
}
export type Send = (
  server: HttpServer,
  request: HttpRequest<Json>,
) => Effect.Effect<HttpResponse<unknown>, TransportFailure>;

/** Percent-encodes characters that are invalid in a URL, but leaves existing escape sequences as they are. */
const encodePath = (path: string) => encodeURI(path).replace(/%25([0-9a-f]{2})/gi, '%$1');
const encodeQuery = (query: HttpRequest['query']) =>
  query.length === 0 ? '' : `?${query.map((pair) => pair.map(encodeURIComponent).join('=')).join('&')}`;

const parseBody = (text: string): Json => {
  const json = parseJson(text);
  return json instanceof JsonFailure ? text : json; // an invalid body, such as an HTML page, stays a string
};

const toTransportFailure = (address: string, failure: ExchangeFailure): TransportFailure => {
  if (failure.reason === 'timeout') {
    Logger.error('Json request Timeout', address, failure.message);
    return { message: `Json request timeout: ${address}` };
  }
  Logger.error('Failed to make http json request: ', address, failure.message);
  return { message: `Request failed: ${address}: ${failure.message}`, isUnsent: failure.reason === 'offline' };
};

/** Sends one request to one server, without retries. */
export const send: Send = (server, request) =>
  Effect.suspend(() => {
    const { method, headers, body, timeout } = request;
    const address = url(server, encodePath(request.path)) + encodeQuery(request.query);
    const text = body === undefined ? {} : { body: JSON.stringify(body) };
    return Effect.mapBoth(exchange({ url: address, method, headers, timeout, ...text }), {
      onFailure: (failure) => toTransportFailure(address, failure),
      onSuccess: (answer) => ({ status: fromCode(answer.status), body: Effect.sync(() => parseBody(answer.text)) }),
    });
  });
