import type { IncomingHttpHeaders } from 'node:http';
import { type AnyCodec, type Codec, makeCodec, type Type } from '../src/core/Codec';
import { JsonFailure } from '../src/core/JsonFailure';
import type { WorkspaceId } from '../src/messages/shared/Ids';
import type { Company } from './company/company';
import type { Person } from './company/people';
import type { Reply } from './reply';
import type { Server } from './server';

export interface Path<Values> {
  readonly read: (path: string) => Values | undefined;
}

/** A path with a value in some of its segments. Where a codec refuses the value, it is another path. */
export const path = <const Codecs extends readonly AnyCodec[]>(
  texts: TemplateStringsArray,
  ...codecs: Codecs
): Path<{ readonly [I in keyof Codecs]: Type<Codecs[I]> }> => {
  const pattern = new RegExp(`^${texts.join('([^/]+)')}$`);
  return {
    read: (given) => {
      const found = pattern.exec(given);
      if (!found) return undefined;
      const values = codecs.map((codec, index) => codec.read(decodeURIComponent(found[index + 1]!)));
      return values.some((value) => value instanceof JsonFailure) ? undefined : (values as never);
    },
  };
};

/** A body that is no JSON: the content of a file. */
export const bytes = makeCodec<Uint8Array>(
  'Bytes',
  (content) => content as Uint8Array,
  () => new JsonFailure('Bytes are no JSON'),
);

/**
 * What a request needs: nothing (`open`), a token (`file`, since files pass beside the app's own transport),
 * or a token and the protocol version (`app`).
 */
export type Access = 'open' | 'file' | 'app';

export interface Call<Values, Body, A extends Access> {
  readonly company: Company;
  readonly server: Server;
  /** Who asks. */
  readonly person: A extends 'open' ? undefined : Person;
  /** The values in the path. */
  readonly at: Values;
  readonly path: string;
  readonly workspaceId?: WorkspaceId;
  readonly query: URLSearchParams;
  readonly headers: IncomingHttpHeaders;
  readonly body: Body;
}

interface Row<Values, Body, A extends Access> {
  readonly method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  readonly path: Path<Values>;
  /** `app`, unless told. */
  readonly access?: A;
  /** Whether the path may have "/workspace/" and an id in front. */
  readonly inWorkspace?: true;
  /** Left out for a request without a body. */
  readonly body?: Codec<Body>;
  readonly answer: (call: Call<Values, Body, A>) => Reply | Promise<Reply>;
}

// biome-ignore lint/suspicious/noExplicitAny: each row has its own types, which `route` has checked
export type Route = Row<any, any, any>;
export const route = <Values, Body = undefined, A extends Access = 'app'>(row: Row<Values, Body, A>): Route => row;
