/** Caches the result of a function per object, so that sorting and searching long lists computes it only once. */
export const onceForEach = <K extends object, A extends string | object>(workOut: (object: K) => A) => {
  const known = new WeakMap<K, A>();
  return (object: K): A => {
    let value = known.get(object);
    if (value === undefined) {
      value = workOut(object);
      known.set(object, value);
    }
    return value;
  };
};
