import { isDeepEqual } from '../src/core/isDeepEqual';
import { HashMap } from '../src/effect';

const partsOf = (value: unknown): ReadonlyMap<string, unknown> | undefined => {
  if (typeof value !== 'object' || value === null) return undefined;
  if (value instanceof Set) return new Map([...value].map((one) => [textOf(one), one]));
  const isMap = value instanceof Map || HashMap.isHashMap(value);
  return new Map(isMap ? (value as Iterable<[string, unknown]>) : Object.entries(value));
};

export const textOf = (value: unknown): string =>
  JSON.stringify(value, (_, part) => (typeof part === 'bigint' ? String(part) : part)) ?? 'nothing';

/** Describes each value in `given` that differs from `expected`, with its path. */
export const differences = (given: unknown, expected: unknown, path = ''): readonly string[] => {
  if (isDeepEqual(given, expected)) return [];
  const [parts, others] = [partsOf(given), partsOf(expected)];
  if (!parts || !others) {
    const [is, should] = [given, expected].map((value) => textOf(value).slice(0, 200));
    return [`${path} is ${is} and should be ${should}`];
  }
  return [...new Set([...parts.keys(), ...others.keys()])].flatMap((key) =>
    differences(parts.get(key), others.get(key), path ? `${path}.${key}` : key),
  );
};
