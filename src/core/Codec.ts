import { HashSet } from '../effect';
import { isDeepEqual } from './isDeepEqual';
import { JsonFailure } from './JsonFailure';

export type Json = null | boolean | number | string | readonly Json[] | { readonly [key: string]: Json };

/** Reads a type from parsed JSON and writes it back. Failures are returned, not thrown. */
export interface Codec<A> {
  /** Exists only for the type checker: use it as `Type<typeof X>`. */
  readonly Type: A;
  readonly typeName: string;
  readonly read: (json: unknown) => A | JsonFailure;
  readonly write: (value: A) => Json | JsonFailure;
}
// biome-ignore lint/suspicious/noExplicitAny: codecs both return and accept their type, so only `any` fits them all
export type AnyCodec = Codec<any>;
export type Type<C extends { readonly Type: unknown }> = C['Type'];

export const makeCodec = <A>(
  typeName: string,
  read: (json: unknown) => A | JsonFailure,
  write: (value: A) => Json | JsonFailure,
): Codec<A> => ({ typeName, read, write }) as Codec<A>;

const wrongTypeFailure = (expected: string, json: unknown) => {
  const kind = typeof json;
  return new JsonFailure(`Expected type ${expected}, got ${kind === expected ? 'null' : kind}`);
};

/** Derives a codec from an existing codec. `to` converts each value after reading, `from` before writing. */
export const mapCodec = <A, B>(
  codec: Codec<A>,
  typeName: string,
  to: (value: A) => B | JsonFailure,
  from: (value: B) => A,
): Codec<B> =>
  makeCodec(
    typeName,
    (json) => {
      const value = codec.read(json);
      return value instanceof JsonFailure ? value : to(value);
    },
    (value) => codec.write(from(value)),
  );

// Single values

const identity = <A extends Json>(value: A) => value;

export const text = makeCodec<string>(
  'String',
  (json) => (typeof json === 'string' ? json : wrongTypeFailure('string', json)),
  identity,
);
export const boolean = makeCodec<boolean>(
  'Boolean',
  (json) => (typeof json === 'boolean' ? json : wrongTypeFailure('boolean', json)),
  identity,
);
export const int32 = makeCodec<number>(
  'Int',
  (json) => (typeof json === 'number' ? json | 0 : wrongTypeFailure('number', json)),
  identity,
);

const notNumberFailure = (typeName: string, json: unknown) =>
  new JsonFailure(`Expected number or string as ${typeName} , got `, { value: json });
const integerPattern = /^[+-]?\d+$/;
const decimalPattern = /^\s*[+-]?(\d+(\.\d*)?|\.\d+)([eE][+-]?\d+)?\s*$/;

/** Integers beyond 32 bits are sent as strings. Reading accepts both numbers and strings. */
const makeLongCodec = (typeName: string, largest = 2 ** 63, pattern = integerPattern) =>
  makeCodec<number>(
    typeName,
    (json) => {
      const value = typeof json === 'string' && pattern.test(json) ? Number(json) : json;
      return typeof value === 'number' && Math.abs(value) <= largest
        ? Math.trunc(value)
        : notNumberFailure(typeName, json);
    },
    (value) => {
      const whole = Math.trunc(value);
      return whole === (whole | 0) ? whole : String(whole);
    },
  );
export const int64 = makeLongCodec('Long');
const dayMs = 86_400_000;
/** The limit of JavaScript dates, in days before and after 1970-01-01. */
const maxDateDays = 1e8;
/** A point in time, in Unix milliseconds. Also reads strings with a fraction, which is dropped. */
export const instant = makeLongCodec('Instant', maxDateDays * dayMs, decimalPattern);
/** In milliseconds. */
export const duration = makeLongCodec('Duration');

export const double = makeCodec<number>(
  'Double',
  (json) => {
    if (typeof json === 'number') return json;
    return typeof json === 'string' && decimalPattern.test(json) ? Number(json) : notNumberFailure('Double', json);
  },
  identity,
);

export const bigInteger = makeCodec<bigint>(
  'BigInt',
  (json) => {
    if (typeof json === 'number' && Number.isFinite(json)) return BigInt(Math.trunc(json));
    return typeof json === 'string' && integerPattern.test(json)
      ? BigInt(json.replace('+', ''))
      : notNumberFailure('BigInt', json);
  },
  String,
);

/** A string of standard Base64. Reading does not decode it, but removes white space and adds missing padding. */
export const base64 = makeCodec<string>(
  'ByteVector',
  (json) => {
    if (typeof json !== 'string') return wrongTypeFailure('string', json);
    const packed = json.replace(/\s+/g, '').replace(/={1,2}$/, '');
    return packed.length % 4 !== 1 && /^[A-Za-z0-9+/]*$/.test(packed)
      ? packed.padEnd(Math.ceil(packed.length / 4) * 4, '=')
      : new JsonFailure('Unable to decode Base64 string: ', { value: json });
  },
  identity,
);

/** A calendar date as the number of days since 1970-01-01. */
export const localDate = makeCodec<number>(
  'LocalDate',
  (json) => {
    if (typeof json === 'number' && Math.abs(json) <= maxDateDays) return Math.trunc(json);
    if (typeof json !== 'string') return wrongTypeFailure('string', json);
    const parts = /^([+-]?)(\d+)-(\d{1,2})-(\d{1,2})$/.exec(json);
    if (!parts) return new JsonFailure('Invalid date ', { value: json });
    const [sign, year, month, day] = [parts[1], Number(parts[2]), Number(parts[3]), Number(parts[4])];
    if (year > 9999 && sign === '') return new JsonFailure('year > 9999 must be preceded by [+]');
    if (month < 1 || month > 12) return new JsonFailure('Invalid value for month: ', { value: month });
    const date = new Date(0);
    date.setUTCFullYear(sign === '-' ? -year : year, month - 1, day);
    return date.getUTCDate() === day
      ? date.getTime() / dayMs
      : new JsonFailure('Invalid value for day: ', { value: day });
  },
  identity,
);

/** A time of day as the number of seconds since midnight. */
export const localTime = mapCodec(
  int64,
  'LocalTime',
  (second) =>
    second >= 0 && second < 86_400 ? second : new JsonFailure('Invalid second of the day: ', { value: second }),
  (second) => second,
);

/** For requests without a body, and for responses whose body is ignored. */
export const nothing = makeCodec<void>(
  'Unit',
  () => undefined,
  () => undefined as unknown as Json,
);

/** Any JSON value, unchanged. */
export const json = makeCodec<Json>('Json', (value) => value as Json, identity);

/** An object, array or null, unchanged. */
export const rawObject = makeCodec<Json>(
  'Object',
  (json) => (typeof json === 'object' ? (json as Json) : wrongTypeFailure('object', json)),
  identity,
);

export const enumeration = <const Names extends readonly string[]>(typeName: string, ...names: Names) => {
  const known = new Set<unknown>(names);
  const codec = makeCodec<Names[number]>(
    typeName,
    (json) => {
      if (known.has(json)) return json as Names[number];
      if (typeof json !== 'string') return wrongTypeFailure('string', json);
      return new JsonFailure(`Unknown ${typeName}: `, { value: json, after: `, expected one of ${names}` });
    },
    identity,
  );
  return Object.assign(codec, { names });
};

// Containers

const readArray = <A>(codec: Codec<A>, json: unknown): A[] | JsonFailure => {
  if (json === null || json === undefined) return [];
  const elements = Array.isArray(json) ? json : [json];
  const values = new Array<A>(elements.length);
  for (let i = 0; i < elements.length; i++) {
    const value = codec.read(elements[i]);
    if (value instanceof JsonFailure) return value;
    values[i] = value;
  }
  return values;
};
const writeArray = <A>(codec: Codec<A>, values: Iterable<A>): Json[] | JsonFailure => {
  const elements: Json[] = [];
  for (const value of values) {
    const json = codec.write(value);
    if (json instanceof JsonFailure) return json;
    elements.push(json);
  }
  return elements;
};

/** Collections are sent as arrays. A single value is read as a collection of one item, null as an empty collection. */
const collection = <A, C extends Iterable<A>>(codec: Codec<A>, collect: (values: A[]) => C) =>
  makeCodec<C>(
    codec.typeName,
    (json) => {
      const values = readArray(codec, json);
      return values instanceof JsonFailure ? values : collect(values);
    },
    (values) => writeArray(codec, values),
  );

export const array = <A>(codec: Codec<A>) => collection<A, ReadonlyArray<A>>(codec, (values) => values);
const removeDuplicates = <A>(values: readonly A[]) =>
  values.filter((value, at) => values.findIndex((other) => isDeepEqual(other, value)) === at);
const removeDuplicatesByHash = <A>(values: readonly A[]) => {
  let seen = HashSet.empty<A>();
  return values.filter((value) => {
    const isNew = !HashSet.has(seen, value);
    seen = HashSet.add(seen, value);
    return isNew;
  });
};
/**
 * Reads a set and removes duplicate records, which a JavaScript set would keep. Small sets are compared item by item,
 * since hashing records is slow.
 */
export const set = <A>(codec: Codec<A>) =>
  collection<A, ReadonlySet<A>>(codec, (values) => {
    if (values.length < 2 || typeof values[0] !== 'object') return new Set(values);
    return new Set(values.length > 20 ? removeDuplicatesByHash(values) : removeDuplicates(values));
  });

/** Maps are sent as JSON objects, so the codec of the keys must read strings. `int32` does not: use `int32Key`. */
export const map = <K extends string | number, V>(key: Codec<K>, value: Codec<V>) =>
  makeCodec<ReadonlyMap<K, V>>(
    'Map',
    (json) => {
      if (typeof json !== 'object' || json === null) return wrongTypeFailure('object', json);
      const entries = new Map<K, V>();
      for (const name of Object.keys(json)) {
        const k = key.read(name);
        if (k instanceof JsonFailure) return k;
        const v = value.read((json as Record<string, unknown>)[name]);
        if (v instanceof JsonFailure) return v;
        entries.set(k, v);
      }
      return entries;
    },
    (entries) => {
      const written: [string, Json][] = [];
      for (const [k, v] of entries) {
        const name = key.write(k);
        if (name instanceof JsonFailure) return name;
        const json = value.write(v);
        if (json instanceof JsonFailure) return json;
        written.push([String(name), json]);
      }
      return Object.fromEntries(written); // unlike an assignment, this accepts "__proto__" as an ordinary key
    },
  );
/** A 32-bit number that is sent as a string, for the keys of a `map`. */
export const int32Key = mapCodec(
  text,
  'Int',
  (name) => (integerPattern.test(name) ? Number(name) | 0 : new JsonFailure('Invalid number: ', { value: name })),
  String,
);

/** A value that may be null, such as a response body or a tuple element. Record fields normally use `optional`. */
export const nullable = <A>(codec: Codec<A>) =>
  makeCodec<A | undefined>(
    codec.typeName,
    (json) => {
      if (json === null || json === undefined) return undefined;
      if (Array.isArray(json)) return json.length === 0 ? undefined : codec.read(json[0]);
      if (typeof json !== 'object') return codec.read(json);
      const keys = Object.keys(json);
      if (keys.length === 0) return undefined;
      return codec.read(keys.length === 1 && keys[0] === 'v' ? (json as { v: unknown }).v : json);
    },
    (value) => (value === undefined ? null : codec.write(value)),
  );

/** One of two values, sent under the key "L" or "R". */
type Either<L, R> = { readonly L: L } | { readonly R: R };
export const either = <L, R>(left: Codec<L>, right: Codec<R>) =>
  makeCodec<Either<L, R>>(
    `${left.typeName} or ${right.typeName}`,
    (json) => {
      if (typeof json !== 'object' || json === null) return wrongTypeFailure('object', json);
      if (Object.hasOwn(json, 'L')) {
        const L = left.read((json as { L: unknown }).L);
        return L instanceof JsonFailure ? L : { L };
      }
      if (Object.hasOwn(json, 'R')) {
        const R = right.read((json as { R: unknown }).R);
        return R instanceof JsonFailure ? R : { R };
      }
      return new JsonFailure('Missing either L or R side ', { value: json });
    },
    (value) => {
      const json = 'L' in value ? left.write(value.L) : right.write(value.R);
      if (json instanceof JsonFailure) return json;
      return 'L' in value ? { L: json } : { R: json };
    },
  );

/** A fixed number of values. Reads an array of that length, or an object with the keys "_1", "_2" and so on. */
export const tuple = <const Elements extends readonly AnyCodec[]>(...elements: Elements) => {
  type Values = { readonly [I in keyof Elements]: Type<Elements[I]> };
  return makeCodec<Values>(
    'Tuple',
    (json) => {
      if (typeof json !== 'object' || json === null) return wrongTypeFailure('object', json);
      const isArray = Array.isArray(json) && json.length === elements.length;
      const values = new Array<unknown>(elements.length);
      for (let i = 0; i < elements.length; i++) {
        const value = elements[i]!.read((json as Record<string, unknown>)[isArray ? i : `_${i + 1}`]);
        if (value instanceof JsonFailure) return value;
        values[i] = value;
      }
      return values as unknown as Values;
    },
    (values) => {
      const written: Json[] = [];
      for (const [index, element] of elements.entries()) {
        const json = element.write(values[index]);
        if (json instanceof JsonFailure) return json;
        written.push(json);
      }
      return written;
    },
  );
};

// Records and tagged unions

interface Optional<A> extends Codec<A> {
  readonly absent: true;
}
interface Defaulted<A> extends Codec<A> {
  readonly otherwise: A;
}
/** Marks a field whose key is left out when it has no value. */
export const optional = <A>(codec: Codec<A>): Optional<A> => ({ ...codec, absent: true });
/** Marks a field that gets a default value when its key is missing. The field is always written. */
export const withDefault = <A>(codec: Codec<A>, otherwise: NoInfer<A>): Defaulted<A> => ({ ...codec, otherwise });

type Fields = Readonly<Record<string, AnyCodec>>;
type OptionalKeys<F> = { [K in keyof F]: F[K] extends { readonly absent: true } ? K : never }[keyof F];
type Simplify<T> = { [K in keyof T]: T[K] };
type RecordOf<F extends Fields> = Simplify<
  { readonly [K in Exclude<keyof F, OptionalKeys<F>>]: Type<F[K]> } & { readonly [K in OptionalKeys<F>]?: Type<F[K]> }
>;

interface RecordCodec<F extends Fields> extends Codec<RecordOf<F>> {
  readonly fields: F;
  /** Reads the fields into an object that may already have other fields. */
  readonly fill: (json: unknown, into: object) => JsonFailure | undefined;
}

// biome-ignore lint/suspicious/noExplicitAny: see AnyCodec
type AnyRecordCodec = RecordCodec<any>;

/** An object with these fields, written in this order. Unknown keys are ignored. */
export const record = <F extends Fields>(typeName: string, fields: F): RecordCodec<F> => {
  const names = Object.keys(fields);
  const codecs = names.map((name) => fields[name]!) as readonly Codec<unknown>[];
  const isRequired = codecs.map((codec) => !('absent' in codec || 'otherwise' in codec));
  const otherwise = codecs.map((codec) => ('otherwise' in codec ? codec.otherwise : undefined));

  const fill = (json: unknown, into: object) => {
    if (typeof json !== 'object' || json === null) return wrongTypeFailure('object', json);
    for (let i = 0; i < names.length; i++) {
      const name = names[i]!;
      const codec = codecs[i]!;
      const inner = (json as Record<string, unknown>)[name];
      if (inner !== undefined) {
        const value = codec.read(inner);
        if (value instanceof JsonFailure) return value.inField(typeName, name, codec.typeName);
        (into as Record<string, unknown>)[name] = value;
      } else if (isRequired[i]) {
        return JsonFailure.missing(typeName, name, codec.typeName);
      } else if (otherwise[i] !== undefined) {
        (into as Record<string, unknown>)[name] = otherwise[i];
      }
    }
    return undefined;
  };

  const codec = makeCodec<RecordOf<F>>(
    typeName,
    (json) => {
      const value = {};
      return fill(json, value) ?? (value as RecordOf<F>);
    },
    (value) => {
      const json: Record<string, Json> = {};
      for (let i = 0; i < names.length; i++) {
        const name = names[i]!;
        const inner = (value as Record<string, unknown>)[name];
        if (inner === undefined) continue;
        const written = codecs[i]!.write(inner);
        if (written instanceof JsonFailure) return written;
        json[name] = written;
      }
      return json;
    },
  );
  return Object.assign(codec, { fields, fill });
};

/** The members of a tagged union, keyed by name. Each is given as a record codec, or just as the record's fields. */
type Members = Readonly<Record<string, AnyRecordCodec | Fields>>;
type FieldsOf<M> = M extends RecordCodec<infer F> ? F : M extends Fields ? M : never;
export type MemberOf<M extends Members> = {
  [K in keyof M]: Simplify<{ readonly __tpe: K } & RecordOf<FieldsOf<M[K]>>>;
}[keyof M];
interface TaggedUnion<M extends Members> extends Codec<MemberOf<M>> {
  readonly members: { readonly [K in keyof M]: RecordCodec<FieldsOf<M[K]>> };
}
const isRecordCodec = (member: AnyRecordCodec | Fields): member is AnyRecordCodec =>
  typeof member['fill'] === 'function';

/** A discriminated union of records. `__tpe` holds the name of the member. */
export const taggedUnion = <M extends Members>(typeName: string, definitions: M): TaggedUnion<M> => {
  const members = Object.entries(definitions).map(([name, member]) => [
    name,
    isRecordCodec(member) ? member : record(name, member),
  ]);
  const known = new Map<unknown, AnyRecordCodec>(members as [string, AnyRecordCodec][]);
  const names = Object.keys(definitions).join(',');
  const codec = makeCodec<MemberOf<M>>(
    typeName,
    (json) => {
      if (typeof json !== 'object' || json === null) return wrongTypeFailure('object', json);
      const __tpe = (json as { __tpe?: unknown }).__tpe;
      const member = known.get(__tpe);
      if (!member) {
        const expected = `Invalid sealed trait type. Expected ${names}, got `;
        return new JsonFailure(expected, { value: json, after: `, alts:${names}` });
      }
      const value = { __tpe };
      return member.fill(json, value) ?? (value as unknown as MemberOf<M>);
    },
    (value) => {
      const member = known.get(value.__tpe);
      if (!member) return new JsonFailure('Invalid type received : ', { value });
      const json = member.write(value);
      return json instanceof JsonFailure ? json : { ...(json as object), __tpe: value.__tpe as string };
    },
  );
  return Object.assign(codec, { members: Object.fromEntries(members) });
};
/** The type of one member of a tagged union, including its `__tpe`. */
export type Member<F extends { readonly Type: { readonly __tpe: PropertyKey } }, K extends Type<F>['__tpe']> = Extract<
  Type<F>,
  { readonly __tpe: K }
>;

/** The maximum nesting depth of a recursive value. Deeper nesting could overflow the stack. */
const maxDepth = 200;
/** The codec of a recursive type. TypeScript cannot infer such a type, so it must be declared explicitly. */
export const lazy = <A>(typeName: string, codec: () => Codec<A>): Codec<A> => {
  let depth = 0;
  const withDepthLimit = <B>(step: () => B): B | JsonFailure => {
    if (depth === maxDepth) return new JsonFailure(`${typeName} is nested too deeply`);
    depth++;
    try {
      return step();
    } finally {
      depth--;
    }
  };
  return makeCodec(
    typeName,
    (json) => withDepthLimit(() => codec().read(json)),
    (value) => withDepthLimit(() => codec().write(value)),
  );
};
