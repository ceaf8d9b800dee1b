import { inspect } from 'node:util';
import { expect, test } from 'vitest';
import { testWire } from '../../test/wire';
import * as C from './Codec';
import { id } from './Id';
import { isDeepEqual } from './isDeepEqual';
import { JsonFailure } from './JsonFailure';
import { jsonText } from './parseJson';

const Due = C.record('Due', {
  due: C.instant,
  alertBefore: C.optional(C.int32),
  exact: C.withDefault(C.boolean, true),
});
const Owner = C.taggedUnion('Owner', { Nobody: {}, User: { userId: C.text, due: C.optional(Due) } });
const Colour = C.enumeration('Colour', 'red', 'green');
const dues = (count: number, of: number) =>
  JSON.stringify(Array.from({ length: count }, (_, i) => ({ due: i % of, exact: true })));

testWire([
  { title: 'writes an integer within 32 bits as a number', codec: C.int64, json: '2147483647' },
  { title: 'writes an integer beyond 32 bits as a string', codec: C.int64, json: '"2147483648"', value: 2147483648 },
  {
    title: 'also reads a large integer that was sent as a number instead of a string',
    codec: C.int64,
    json: '-2147483649.5',
    written: '"-2147483649"',
  },
  { title: 'reads an instant in scientific notation', codec: C.instant, json: '"1.5e12"', written: '"1500000000000"' },
  {
    title: 'refuses an ISO date as an instant',
    codec: C.instant,
    json: '"2026-12-25"',
    refused: 'Expected number or string as Instant , got 2026-12-25',
  },
  {
    title: 'refuses an instant beyond the range of JavaScript dates',
    codec: C.instant,
    json: '"8640000000000001"',
    refused: 'Expected number or string as Instant , got 8640000000000001',
  },
  {
    title: 'refuses an integer beyond 64 bits',
    codec: C.int64,
    json: '1e400',
    refused: 'Expected number or string as Long , got Infinity',
  },
  { title: 'keeps only the lowest 32 bits of a larger number', codec: C.int32, json: '4294967298.7', written: '2' },
  {
    title: 'refuses a string as a 32-bit number',
    codec: C.int32,
    json: '"5"',
    refused: 'Expected type number, got string',
  },
  { title: 'reads JSON inside a string', codec: jsonText, json: '"{\\"a\\":[1,null]}"', value: { a: [1, null] } },
  { title: 'reads a decimal number from a string', codec: C.double, json: '"-1.5e3"', written: '-1500' },
  {
    title: 'reads an integer of any length',
    codec: C.bigInteger,
    json: '"123456789012345678901234567890"',
    value: 123456789012345678901234567890n,
  },
  {
    title: 'refuses an infinite number',
    codec: C.bigInteger,
    json: '1e400',
    refused: 'Expected number or string as BigInt , got Infinity',
  },
  { title: 'reads Base64 with line breaks', codec: C.base64, json: '"QU\\nJD"', written: '"QUJD"' },
  { title: 'reads Base64 without padding', codec: C.base64, json: '"QQ"', written: '"QQ=="' },
  { title: 'refuses invalid Base64', codec: C.base64, json: '"QU-D"', refused: 'Unable to decode Base64 string: QU-D' },
  { title: 'reads a date from a string', codec: C.localDate, json: '"1970-02-01"', written: '31' },
  {
    title: 'refuses 29 February in a year that is not a leap year',
    codec: C.localDate,
    json: '"2025-02-29"',
    refused: 'Invalid value for day: 29',
  },
  {
    title: 'refuses a month out of range',
    codec: C.localDate,
    json: '"2025-13-01"',
    refused: 'Invalid value for month: 13',
  },
  {
    title: 'refuses a year above 9999 that has no plus sign',
    codec: C.localDate,
    json: '"12025-01-01"',
    refused: 'year > 9999 must be preceded by [+]',
  },
  {
    title: 'refuses a time of day after 23:59:59',
    codec: C.localTime,
    json: '86400',
    refused: 'Invalid second of the day: 86400',
  },
  { title: 'reads a value of an enumeration', codec: Colour, json: '"green"' },
  {
    title: 'refuses an unknown value of an enumeration',
    codec: Colour,
    json: '"Green"',
    refused: 'Unknown Colour: Green, expected one of red,green',
  },
  { title: 'reads a single value as a list of one', codec: C.array(C.int32), json: '7', written: '[7]' },
  { title: 'reads null as an empty list', codec: C.array(C.int32), json: 'null', written: '[]' },
  {
    title: 'removes duplicate records from a set and keeps their order',
    codec: C.set(Due),
    json: '[{"due":2,"exact":true},{"due":1,"exact":true},{"exact":true,"due":2}]',
    written: '[{"due":2,"exact":true},{"due":1,"exact":true}]',
  },
  {
    title: 'removes duplicate records from a large set',
    codec: C.set(Due),
    json: dues(60, 30),
    written: dues(30, 30),
  },
  {
    title: 'keeps records of a set that differ only in a nested value',
    codec: C.set(C.record('Outer', { due: Due, tags: C.set(C.text) })),
    json: '[{"due":{"due":1,"exact":true},"tags":["a"]},{"due":{"due":1,"exact":true},"tags":["b"]}]',
  },
  {
    title: 'refuses a list with an invalid element',
    codec: C.array(C.int32),
    json: '[1,"2"]',
    refused: 'Expected type number, got string',
  },
  {
    title: 'keeps the map keys "__proto__" and "constructor"',
    codec: C.map(C.text, C.int32),
    json: '{"__proto__":1,"constructor":2}',
  },
  {
    title: 'reads a map with ids as keys',
    codec: C.map(id, C.int32),
    json: '{"00000001-0000-1000-8000-000000000000":1}',
  },
  {
    title: 'keeps the later of two entries with equal keys',
    codec: C.map(C.int32Key, C.text),
    json: '{"1":"a","01":"b"}',
    written: '{"1":"b"}',
  },
  {
    title: 'refuses null as a map',
    codec: C.map(C.text, C.text),
    json: 'null',
    refused: 'Expected type object, got null',
  },
  { title: 'reads a pair from an array', codec: C.tuple(C.int32, C.text), json: '[1,"a"]' },
  {
    title: 'reads a pair from an object',
    codec: C.tuple(C.int32, C.text),
    json: '{"_1":1,"_2":"a"}',
    written: '[1,"a"]',
  },
  {
    title: 'refuses three values as a pair',
    codec: C.tuple(C.int32, C.int32),
    json: '[1,2,3]',
    refused: 'Expected type number, got undefined',
  },
  {
    title: 'refuses a pair whose first value is an invalid list',
    codec: C.tuple(C.array(C.int32), C.nullable(C.int32)),
    json: '[["a"],1]',
    refused: 'Expected type number, got string',
  },
  {
    title: 'reads the left of two alternatives',
    codec: C.either(C.int32, C.text),
    json: '{"L":1,"R":"a"}',
    written: '{"L":1}',
  },
  {
    title: 'refuses an object without either alternative',
    codec: C.either(C.int32, C.text),
    json: '{}',
    refused: 'Missing either L or R side {}',
  },
  {
    title: 'applies defaults and ignores unknown keys of a record',
    codec: Due,
    json: '{"more":1,"due":5}',
    value: { due: 5, exact: true },
    written: '{"due":5,"exact":true}',
  },
  {
    title: 'refuses a record without a required key',
    codec: Due,
    json: '{"alertBefore":1}',
    refused: 'Failed to read Due.due: Instant',
  },
  {
    title: 'refuses null for an optional key',
    codec: Due,
    json: '{"due":1,"alertBefore":null}',
    refused: 'Failed to read Due.alertBefore: IntExpected type number, got object',
  },
  {
    title: 'writes the type of a union member last',
    codec: Owner,
    json: '{"userId":"a","due":{"due":1,"exact":false},"__tpe":"User"}',
    value: { __tpe: 'User', userId: 'a', due: { due: 1, exact: false } },
  },
  {
    title: 'ignores unknown fields of a member without fields',
    codec: Owner,
    json: '{"userId":1,"__tpe":"Nobody"}',
    written: '{"__tpe":"Nobody"}',
  },
  {
    title: 'names the path to the invalid value in a failure',
    codec: Owner,
    json: '{"__tpe":"User","userId":"a","due":{"due":true}}',
    refused:
      'Failed to read User.due: DueFailed to read Due.due: InstantExpected number or string as Instant , got true',
  },
  {
    title: 'refuses "constructor", an inherited property, as the name of a union member',
    codec: Owner,
    json: '{"__tpe":"constructor"}',
    refused: 'Invalid sealed trait type. Expected Nobody,User, got {"__tpe":"constructor"}, alts:Nobody,User',
  },
]);

test.each([
  ['null', undefined],
  ['[]', undefined],
  ['{}', undefined],
  ['[7,8]', 7],
  ['{"v":7}', 7],
  ['7', 7],
])('reads the nullable value %s as %s', (json, value) => {
  expect(C.nullable(C.int32).read(JSON.parse(json))).toBe(value);
});

test('logs a failure without the invalid value', () => {
  const failure = Owner.read({ __tpe: 'User', userId: 'a', due: { due: 'my secret' } }) as JsonFailure;
  expect(failure.message).toContain('my secret');
  expect(failure.safeMessage).toBe(
    'Failed to read User.due: DueFailed to read Due.due: InstantExpected number or string as Instant , got ',
  );
  expect(JSON.stringify({ failure })).not.toContain('secret');
  expect(inspect(failure)).not.toContain('secret'); // the text that `console.log` would print
});

test('refuses a value that is nested too deeply instead of crashing', () => {
  type Tree = { readonly inner: readonly Tree[] };
  const Tree: C.Codec<Tree> = C.lazy('Tree', () => C.record('Tree', { inner: C.array(Tree) }));
  const text = `${'{"inner":['.repeat(50_000)}${']}'.repeat(50_000)}`;
  const failure = Tree.read(JSON.parse(text));
  expect(failure instanceof JsonFailure && failure.message).toMatch(/^Failed to read Tree.inner.*nested too deeply$/);
  expect(Tree.read({ inner: [{ inner: [] }] })).toEqual({ inner: [{ inner: [] }] });
  const lists: unknown = JSON.parse(`${'['.repeat(50_000)}${']'.repeat(50_000)}`);
  for (const refused of [Owner.read({ __tpe: lists }), C.instant.read(lists)])
    expect((refused as JsonFailure).message).toMatch(/, got /);
});

// With a regular expression that backtracks, reading these strings would take minutes, and the test would time out.
test.each([
  ['number', C.double, '1'],
  ['id', id, '-'],
])('quickly refuses a very long invalid %s', (_, codec, letter) => {
  expect(codec.read(`${letter.repeat(1_000_000)}x`)).toBeInstanceOf(JsonFailure);
});

test('reads equal values from the same JSON', () => {
  const read = () => C.set(Owner).read([{ __tpe: 'User', userId: 'a' }, { __tpe: 'Nobody' }]);
  expect(isDeepEqual(read(), read())).toBe(true);
});

test('does not write a value that is not a member of the union', () => {
  expect((Owner.write({ __tpe: 'Stranger' } as never) as JsonFailure).message).toMatch(/^Invalid type received/);
});
