import { Equal } from '../effect';

const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;

/**
 * Whether two values have equal content. Identical objects are not compared further, since a reference to a React view
 * would lead through the whole component tree. `Equal` is the last resort, because its hashing is slow in Hermes, the
 * JavaScript engine on phones.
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
  // This quick check finds equal sets only if their items are in the same order. `Equal` also handles other orders.
  if (a instanceof Set && b instanceof Set && isDeepEqual([...a], [...b])) return true;
  return Equal.equals(a, b);
};
