import type { Codec } from '../src/core/Codec';
import { JsonFailure } from '../src/core/JsonFailure';

/** An HTTP response. */
export interface Reply {
  readonly status: number;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: string | Uint8Array;
}

export const noContent: Reply = { status: 204 };

export const makeErrorReply = (status: number, reason: string, headers?: Reply['headers']): Reply => ({
  status,
  headers: { 'Content-Type': 'text/plain; charset=utf-8', ...headers },
  body: reason,
});

/** An error that any code handling a request can throw, to end the request with the response `reply`. */
export class Refusal extends Error {
  constructor(readonly reply: Reply) {
    super(`Refused with ${reply.status}`);
  }
}
export const refuse: (status: number, reason: string) => never = (status, reason) => {
  throw new Refusal(makeErrorReply(status, reason));
};

/** Returns the value for a key, or refuses the request if there is none. */
export const getOrRefuse = <K, V>(things: ReadonlyMap<K, V>, key: K, name: string): V =>
  things.get(key) ?? refuse(404, `No such ${name}`);

/**
 * Returns the text without the blanks around it, which the real service may remove too. Refuses the request if nothing
 * is left, because the app's forms should not send blank texts.
 */
export const requireText = (text: string): string => text.trim() || refuse(400, 'The text must not be blank');

export const json = <A>(codec: Codec<A>, value: A): Reply => {
  const written = codec.write(value);
  return written instanceof JsonFailure
    ? makeErrorReply(500, written.message)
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
