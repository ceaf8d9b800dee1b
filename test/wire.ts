import { expect, test } from 'vitest';
import type { AnyCodec } from '../src/core/Codec';
import { read } from './read';

/** An example for a codec, with JSON written by hand. */
interface WireExample {
  readonly title: string;
  readonly codec: AnyCodec;
  readonly json: string;
  /** The value that the codec reads. Optional, since writing the value back to JSON is often proof enough. */
  readonly value?: unknown;
  /** The JSON that the codec writes, if it differs from `json`. */
  readonly written?: string;
  /** The whole failure message, if the codec must refuse the JSON. */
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
