import type { Codec } from '../src/core/Codec';
import { JsonFailure } from '../src/core/JsonFailure';

/** What goes back to the client. */
export interface Reply {
  readonly status: number;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: string | Uint8Array;
}

export const done: Reply = { status: 204 };

export const refused = (status: number, reason: string, headers?: Reply['headers']): Reply => ({
  status,
  headers: { 'Content-Type': 'text/plain; charset=utf-8', ...headers },
  body: reason,
});

export const json = <A>(codec: Codec<A>, value: A): Reply => {
  const written = codec.write(value);
  return written instanceof JsonFailure
    ? refused(500, written.message)
    : {
        status: 200,
        headers: { 'Content-Type': 'application/json; charset=utf-8' },
        body: JSON.stringify(written),
      };
};
