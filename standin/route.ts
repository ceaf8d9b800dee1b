import type { IncomingHttpHeaders } from 'node:http';
import { type AnyCodec, type Codec, makeCodec, type Type } from '../src/core/Codec';
import { JsonFailure } from '../src/core/JsonFailure';
import type { WorkspaceId } from '../src/messages/shared/Ids';
import type { UserInfo } from '../src/messages/user/UserInfo';
import type { Company } from './company/company';
import type { Reply } from './reply';
import type { Server } from './server';

interface Path<Values> {
  /** Its first segment. */
  readonly area: string;
  readonly read: (path: string) => Values | undefined;
}

type Value<C extends AnyCodec> = C extends { readonly absent: true } ? Type<C> | undefined : Type<C>;

/**
 * A path with a value in some of its segments. Where a codec refuses the value, it is another path. The segment of an
 * `optional` value may be missing.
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
    area: texts[0]!.split('/')[1]!,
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
type Access = 'open' | 'file' | 'app';

interface Call<Values, Body, A extends Access> {
  readonly company: Company;
  readonly server: Server;
  /** Who asks. */
  readonly person: A extends 'open' ? undefined : UserInfo;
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
