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

/** Ends the handling of a request, from however deep within. */
export class Refusal extends Error {
  constructor(readonly reply: Reply) {
    super(`Refused with ${reply.status}`);
  }
}
export const refuse: (status: number, reason: string) => never = (status, reason) => {
  throw new Refusal(refused(status, reason));
};

/** What is kept under a key. A request for something else is refused. */
export const known = <K, V>(things: ReadonlyMap<K, V>, key: K, name: string): V =>
  things.get(key) ?? refuse(404, `No such ${name}`);

/** A text as it came. A blank one is refused, as by the app's own forms. */
export const written = (text: string): string => (text.trim() === '' ? refuse(400, 'Nothing is written') : text);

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

export const download = ({ mimeType, bytes }: { readonly mimeType: string; readonly bytes: Uint8Array }): Reply => ({
  status: 200,
  headers: { 'Content-Type': mimeType },
  body: bytes,
});
