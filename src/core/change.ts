import { isDeepEqual } from './isDeepEqual';

/** Immutable updates. Unchanged parts stay the same objects, because comparing copies by value is slow. */

/** New values for some fields. Only optional fields accept undefined, which removes them. */
export type Changes<S> = {
  readonly [K in keyof S]?: S[K] | (Record<never, never> extends Pick<S, K> ? undefined : never);
};

/** Replaces fields. Undefined removes an optional field. */
export const change = <S extends object>(state: S, changes: Changes<NoInfer<S>>): S =>
  Object.entries(changes).every(([field, value]) => state[field as keyof S] === value)
    ? state
    : (Object.fromEntries(Object.entries({ ...state, ...changes }).filter(([, value]) => value !== undefined)) as S);

/** Replaces one field with the result of `by`. */
export const changeField = <S extends object, K extends keyof S>(state: S, field: K, by: (value: S[K]) => S[K]): S =>
  change(state, { [field]: by(state[field]) } as unknown as Changes<NoInfer<S>>);

export const filterEntries = <K, V>(
  map: ReadonlyMap<K, V>,
  shouldKeep: (value: V, key: K) => boolean,
): ReadonlyMap<K, V> => {
  const kept = [...map].filter(([key, value]) => shouldKeep(value, key));
  return kept.length === map.size ? map : new Map(kept);
};

export const withoutKey = <K, V>(map: ReadonlyMap<K, V>, key: K) => filterEntries(map, (_, other) => other !== key);

/** Sets the value of a key, or removes the key if the value is undefined. */
export const withEntry = <K, V>(map: ReadonlyMap<K, V>, key: K, value: V | undefined): ReadonlyMap<K, V> => {
  if (map.get(key) === value) return map;
  return value === undefined ? withoutKey(map, key) : new Map(map).set(key, value);
};

/** Adds the entries of `others` to the map. If a value is equal to the existing one, the map keeps the old object. */
export const mergeMaps = <K, V>(map: ReadonlyMap<K, V>, others: ReadonlyMap<K, V>): ReadonlyMap<K, V> => {
  const changed = [...others].filter(([key, value]) => !(map.has(key) && isDeepEqual(map.get(key), value)));
  return changed.length === 0 ? map : new Map([...map, ...changed]);
};

/**
 * Replaces an entry's value with the result of `by`, or removes the entry if the result is undefined. Does nothing if
 * the map has no such entry.
 */
export const changeEntry = <K, V>(
  map: ReadonlyMap<K, V>,
  key: K | undefined,
  by: (value: V) => V | undefined,
): ReadonlyMap<K, V> => {
  const before = map.get(key as K);
  return before === undefined ? map : withEntry(map, key as K, by(before));
};

/** Replaces each value with the result of `by`. Removes entries for which `by` returns undefined. */
export const mapValues = <K, A, B>(map: ReadonlyMap<K, A>, by: (value: A) => B | undefined): ReadonlyMap<K, B> =>
  new Map(
    [...map].flatMap(([key, value]) => {
      const next = by(value);
      return next === undefined ? [] : [[key, next] as const];
    }),
  );

/** Adds an item to a set or removes it, depending on `belongs`. */
export const withMember = <A>(set: ReadonlySet<A>, item: A, belongs: boolean): ReadonlySet<A> => {
  if (set.has(item) === belongs) return set;
  return new Set(belongs ? [...set, item] : [...set].filter((other) => other !== item));
};

/** Replaces items of a new list with equal objects from the previous list, so that their rows do not render again. */
export const reuseEqualItems = <A>(
  before: readonly A[],
  now: readonly A[],
  keyOf: (item: A) => string,
): readonly A[] => {
  if (now === before) return before;
  const known = new Map(before.map((item) => [keyOf(item), item]));
  const kept = now.map((item) => {
    const old = known.get(keyOf(item));
    return old !== undefined && isDeepEqual(old, item) ? old : item;
  });
  return kept.length === before.length && kept.every((item, at) => item === before[at]) ? before : kept;
};
