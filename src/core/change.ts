import { same } from './same';

/**
 * Changes of plain data. Whatever does not differ stays the very same value,
 * so that a screen that is given it need not draw again.
 */

export type Changes<S> = {
  readonly [K in keyof S]?: S[K] | (Record<never, never> extends Pick<S, K> ? undefined : never);
};

/** Replaces fields; undefined takes an optional one away. */
export const change = <S extends object>(state: S, changes: Changes<NoInfer<S>>): S =>
  Object.entries(changes).every(([field, value]) => state[field as keyof S] === value)
    ? state
    : (Object.fromEntries(Object.entries({ ...state, ...changes }).filter(([, value]) => value !== undefined)) as S);

/** Replaces a field by what becomes of it. */
export const changeIn = <S extends object, K extends keyof S>(state: S, field: K, by: (value: S[K]) => S[K]): S =>
  change(state, { [field]: by(state[field]) } as unknown as Changes<NoInfer<S>>);

export const keep = <K, V>(map: ReadonlyMap<K, V>, wanted: (value: V, key: K) => boolean): ReadonlyMap<K, V> => {
  const kept = [...map].filter(([key, value]) => wanted(value, key));
  return kept.length === map.size ? map : new Map(kept);
};

export const without = <K, V>(map: ReadonlyMap<K, V>, key: K) => keep(map, (_, other) => other !== key);

/** Replaces an entry; undefined takes it away. */
export const put = <K, V>(map: ReadonlyMap<K, V>, key: K, value: V | undefined): ReadonlyMap<K, V> => {
  if (map.get(key) === value) return map;
  return value === undefined ? without(map, key) : new Map(map).set(key, value);
};

/** Replaces the entries that differ by value, and adds those that are new. */
export const merge = <K, V>(map: ReadonlyMap<K, V>, others: ReadonlyMap<K, V>): ReadonlyMap<K, V> => {
  const changed = [...others].filter(([key, value]) => !(map.has(key) && same(map.get(key), value)));
  return changed.length === 0 ? map : new Map([...map, ...changed]);
};

/** Replaces an entry by what becomes of it, or takes it away. Without one, nothing happens. */
export const changeAt = <K, V>(
  map: ReadonlyMap<K, V>,
  key: K | undefined,
  by: (value: V) => V | undefined,
): ReadonlyMap<K, V> => {
  const before = map.get(key as K);
  return before === undefined ? map : put(map, key as K, by(before));
};

/** Another value under each key, or none. */
export const mapValues = <K, A, B>(map: ReadonlyMap<K, A>, by: (value: A) => B | undefined): ReadonlyMap<K, B> =>
  new Map(
    [...map].flatMap(([key, value]) => {
      const next = by(value);
      return next === undefined ? [] : [[key, next] as const];
    }),
  );

/** Puts something into a set, or takes it out. */
export const withMember = <A>(set: ReadonlySet<A>, item: A, belongs: boolean): ReadonlySet<A> => {
  if (set.has(item) === belongs) return set;
  return new Set(belongs ? [...set, item] : [...set].filter((other) => other !== item));
};

/** Of things that are made anew each time: whatever does not differ from the one of the same key stays that very one. */
export const keepSame = <A>(before: readonly A[], now: readonly A[], keyOf: (item: A) => string): readonly A[] => {
  if (now === before) return before;
  const known = new Map(before.map((item) => [keyOf(item), item]));
  const kept = now.map((item) => {
    const old = known.get(keyOf(item));
    return old !== undefined && same(old, item) ? old : item;
  });
  return kept.length === before.length && kept.every((item, at) => item === before[at]) ? before : kept;
};
