import { Equal } from '../effect';

const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;

/**
 * Whether two values are equal by content. Identical objects are not traversed, since a reference to a view leads into
 * the tree of React. `Equal` comes last, because its hashes are slow in Hermes, the JavaScript engine of phones.
 */
export const isDeepEqual = (a: unknown, b: unknown): boolean => {
  if (a === b) return true;
  if (isRecord(a) && isRecord(b)) {
    for (const name in a) if (!(name in b && isDeepEqual(a[name], b[name]))) return false;
    for (const name in b) if (!(name in a)) return false;
    return true;
  }
  if (Array.isArray(a) && Array.isArray(b))
    return a.length === b.length && a.every((item, at) => isDeepEqual(item, b[at]));
  if (a instanceof Map && b instanceof Map) {
    return a.size === b.size && [...a].every(([key, value]) => b.has(key) && isDeepEqual(value, b.get(key)));
  }
  // Sets in the same order are recognised here, which is faster. In another order they may still be equal.
  if (a instanceof Set && b instanceof Set && isDeepEqual([...a], [...b])) return true;
  return Equal.equals(a, b);
};
