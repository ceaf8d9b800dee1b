import type { IncomingHttpHeaders } from 'node:http';
import { type AnyCodec, type Codec, makeCodec, type Type } from '../src/core/Codec';
import { JsonFailure } from '../src/core/JsonFailure';
import type { WorkspaceId } from '../src/messages/shared/Ids';
import type { UserInfo } from '../src/messages/user/UserInfo';
import type { Company } from './company/company';
import type { Reply } from './reply';
import type { Server } from './server';

interface Path<Values> {
  readonly firstSegment: string;
  readonly read: (path: string) => Values | undefined;
}

type Value<C extends AnyCodec> = C extends { readonly absent: true } ? Type<C> | undefined : Type<C>;

/**
 * Creates a path from a template, with a codec for each segment that holds a value. If a codec refuses its value, the
 * path does not match. The segment of an `optional` codec may be missing.
 */
export const path = <const Codecs extends readonly AnyCodec[]>(
  texts: TemplateStringsArray,
  ...codecs: Codecs
): Path<{ readonly [I in keyof Codecs]: Value<Codecs[I]> }> => {
  const segments = codecs.map((codec, index) => {
    const text = texts[index]!;
    return 'absent' in codec ? text.replace(/\/$/, '(?:/([^/]+))?') : `${text}([^/]+)`;
  });
  const pattern = new RegExp(`^${segments.join('')}${texts.at(-1)}$`);
  return {
    firstSegment: texts[0]!.split('/')[1]!,
    read: (given) => {
      const found = pattern.exec(given);
      if (!found) return undefined;
      const values = codecs.map((codec, index) => {
        const segment = found[index + 1];
        return segment === undefined ? undefined : codec.read(decodeURIComponent(segment));
      });
      return values.some((value) => value instanceof JsonFailure) ? undefined : (values as never);
    },
  };
};

/** Codec for a request body that is not JSON, but the content of a file. */
export const bytes = makeCodec<Uint8Array>(
  'Bytes',
  (content) => content as Uint8Array,
  () => new JsonFailure('File content cannot be encoded as JSON'),
);

/**
 * What a request must contain: nothing (`open`), a token (`file`), or a token and the protocol version (`app`). Files
 * are transferred without the app's own HTTP client, which adds the version.
 */
type Access = 'open' | 'file' | 'app';

/** A checked request, as it is passed to its route. */
interface RouteRequest<Values, Body, A extends Access> {
  readonly company: Company;
  readonly server: Server;
  /** The user who sent the request. */
  readonly person: A extends 'open' ? undefined : UserInfo;
  /** The values in the path, in order. */
  readonly pathValues: Values;
  readonly path: string;
  readonly workspaceId?: WorkspaceId;
  readonly query: URLSearchParams;
  readonly headers: IncomingHttpHeaders;
  readonly body: Body;
}

/** A route: which requests it accepts, and how it responds. */
interface RouteDefinition<Values, Body, A extends Access> {
  readonly method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  readonly path: Path<Values>;
  /** By default `app`. */
  readonly access?: A;
  /** Whether "/workspace/" and an id may precede the path. */
  readonly allowsWorkspace?: true;
  /** The codec of the body. Without one, the request must have no body. */
  readonly body?: Codec<Body>;
  readonly respond: (request: RouteRequest<Values, Body, A>) => Reply | Promise<Reply>;
}

// biome-ignore lint/suspicious/noExplicitAny: each route has its own types, which `route` checks
export type Route = RouteDefinition<any, any, any>;
export const route = <Values, Body = undefined, A extends Access = 'app'>(
  row: RouteDefinition<Values, Body, A>,
): Route => row;
