import { expect, test } from 'vitest';
import type { AnyCodec } from '../src/core/Codec';
import { read } from './read';

/** One example of what travels, with its JSON as a text written by hand. */
interface WireExample {
  readonly title: string;
  readonly codec: AnyCodec;
  readonly json: string;
  /** What it reads as; left out where writing it back shows enough. */
  readonly value?: unknown;
  /** What is written for the value read: the same text, unless another one stands here. */
  readonly written?: string;
  /** The whole failure text, for what must be refused. */
  readonly refused?: string;
}

export const testWire = (examples: readonly WireExample[]) =>
  test.each(examples)('$title', ({ codec, json, value, written, refused }) => {
    const parsed = JSON.parse(json);
    if (refused !== undefined) return expect(() => read(codec, parsed)).toThrow(new Error(refused));
    const found = read(codec, parsed);
    if (value !== undefined) expect(found).toEqual(value);
    expect(JSON.stringify(codec.write(found))).toBe(written ?? json);
  });
