import { Equal } from '../effect';

const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;

/**
 * Equal by value, but what stayed the same is not looked into: a reference to a view leads into React's own tree.
 * Hermes, the engine of phones, takes long for the hashes of `Equal`, so that is only asked about what is left.
 */
export const same = (a: unknown, b: unknown): boolean => {
  if (a === b) return true;
  if (isRecord(a) && isRecord(b)) {
    for (const name in a) if (!(name in b && same(a[name], b[name]))) return false;
    for (const name in b) if (!(name in a)) return false;
    return true;
  }
  if (Array.isArray(a) && Array.isArray(b)) return a.length === b.length && a.every((item, at) => same(item, b[at]));
  if (a instanceof Map && b instanceof Map) {
    return a.size === b.size && [...a].every(([key, value]) => b.has(key) && same(value, b.get(key)));
  }
  // In another order they may still be equal.
  if (a instanceof Set && b instanceof Set && same([...a], [...b])) return true;
  return Equal.equals(a, b);
};
