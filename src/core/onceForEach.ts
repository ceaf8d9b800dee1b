/** Works something out once for each object, and forgets it together with the object: long lists ask again and again. */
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
