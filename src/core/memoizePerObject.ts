/** Caches the result of a function per object, so that sorting and searching long lists computes it only once. */
export const memoizePerObject = <K extends object, A extends string | object>(compute: (object: K) => A) => {
  const cache = new WeakMap<K, A>();
  return (object: K): A => {
    let value = cache.get(object);
    if (value === undefined) {
      value = compute(object);
      cache.set(object, value);
    }
    return value;
  };
};
