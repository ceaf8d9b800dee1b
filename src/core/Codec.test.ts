import { inspect } from 'node:util';
import { expect, test } from 'vitest';
import { testWire } from '../../test/wire';
import * as C from './Codec';
import { id } from './Id';
import { JsonFailure } from './JsonFailure';
import { jsonText } from './parseJson';
import { same } from './same';

const Due = C.record('Due', {
  due: C.instant,
  alertBefore: C.optional(C.int32),
  exact: C.withDefault(C.boolean, true),
});
const Owner = C.family('Owner', { Nobody: {}, User: { userId: C.text, due: C.optional(Due) } });
const Colour = C.enumeration('Colour', 'red', 'green');
const dues = (count: number, of: number) =>
  JSON.stringify(Array.from({ length: count }, (_, i) => ({ due: i % of, exact: true })));

testWire([
  { title: 'a whole number within 32 bits', codec: C.int64, json: '2147483647' },
  { title: 'a whole number beyond 32 bits travels as text', codec: C.int64, json: '"2147483648"', value: 2147483648 },
  {
    title: 'a large whole number is read as a number too',
    codec: C.int64,
    json: '-2147483649.5',
    written: '"-2147483649"',
  },
  { title: 'an instant with a fraction', codec: C.instant, json: '"1.5e12"', written: '"1500000000000"' },
  {
    title: 'an instant is no ISO date',
    codec: C.instant,
    json: '"2026-12-25"',
    refused: 'Expected number or string as Instant , got 2026-12-25',
  },
  {
    title: 'an instant that no date can hold',
    codec: C.instant,
    json: '"8640000000000001"',
    refused: 'Expected number or string as Instant , got 8640000000000001',
  },
  {
    title: 'a whole number beyond 64 bits',
    codec: C.int64,
    json: '1e400',
    refused: 'Expected number or string as Long , got Infinity',
  },
  { title: 'a 32-bit number is cut to 32 bits', codec: C.int32, json: '4294967298.7', written: '2' },
  { title: 'a 32-bit number is no text', codec: C.int32, json: '"5"', refused: 'Expected type number, got string' },
  { title: 'a value in a text', codec: jsonText, json: '"{\\"a\\":[1,null]}"', value: { a: [1, null] } },
  { title: 'a decimal number as text', codec: C.double, json: '"-1.5e3"', written: '-1500' },
  {
    title: 'a number of any length',
    codec: C.bigInteger,
    json: '"123456789012345678901234567890"',
    value: 123456789012345678901234567890n,
  },
  {
    title: 'a number without end',
    codec: C.bigInteger,
    json: '1e400',
    refused: 'Expected number or string as BigInt , got Infinity',
  },
  { title: 'bytes may be wrapped', codec: C.base64, json: '"QU\\nJD"', written: '"QUJD"' },
  { title: 'bytes may lack their padding', codec: C.base64, json: '"QQ"', written: '"QQ=="' },
  { title: 'bytes are checked', codec: C.base64, json: '"QU-D"', refused: 'Unable to decode Base64 string: QU-D' },
  { title: 'a calendar date as text', codec: C.localDate, json: '"1970-02-01"', written: '31' },
  {
    title: 'a day that its month lacks',
    codec: C.localDate,
    json: '"2025-02-29"',
    refused: 'Invalid value for day: 29',
  },
  { title: 'a month out of range', codec: C.localDate, json: '"2025-13-01"', refused: 'Invalid value for month: 13' },
  {
    title: 'a far year without its sign',
    codec: C.localDate,
    json: '"12025-01-01"',
    refused: 'year > 9999 must be preceded by [+]',
  },
  { title: 'a second beyond the day', codec: C.localTime, json: '86400', refused: 'Invalid second of the day: 86400' },
  { title: 'a value of an enumeration', codec: Colour, json: '"green"' },
  {
    title: 'an unknown name',
    codec: Colour,
    json: '"Green"',
    refused: 'Unknown Colour: Green, expected one of red,green',
  },
  { title: 'one value as a list', codec: C.array(C.int32), json: '7', written: '[7]' },
  { title: 'null as a list', codec: C.array(C.int32), json: 'null', written: '[]' },
  {
    title: 'equal records in a set collapse and keep their order',
    codec: C.set(Due),
    json: '[{"due":2,"exact":true},{"due":1,"exact":true},{"exact":true,"due":2}]',
    written: '[{"due":2,"exact":true},{"due":1,"exact":true}]',
  },
  {
    title: 'equal records collapse in a large set too',
    codec: C.set(Due),
    json: dues(60, 30),
    written: dues(30, 30),
  },
  {
    title: 'records that differ only deep inside stay apart',
    codec: C.set(C.record('Outer', { due: Due, tags: C.set(C.text) })),
    json: '[{"due":{"due":1,"exact":true},"tags":["a"]},{"due":{"due":1,"exact":true},"tags":["b"]}]',
  },
  {
    title: 'one bad element refuses the list',
    codec: C.array(C.int32),
    json: '[1,"2"]',
    refused: 'Expected type number, got string',
  },
  { title: 'a map keeps any name', codec: C.map(C.text, C.int32), json: '{"__proto__":1,"constructor":2}' },
  { title: 'a map with ids as keys', codec: C.map(id, C.int32), json: '{"00000001-0000-1000-8000-000000000000":1}' },
  {
    title: 'of two names for one key the later counts',
    codec: C.map(C.int32Key, C.text),
    json: '{"1":"a","01":"b"}',
    written: '{"1":"b"}',
  },
  { title: 'a map is no null', codec: C.map(C.text, C.text), json: 'null', refused: 'Expected type object, got null' },
  { title: 'a pair', codec: C.tuple(C.int32, C.text), json: '[1,"a"]' },
  { title: 'a pair as an object', codec: C.tuple(C.int32, C.text), json: '{"_1":1,"_2":"a"}', written: '[1,"a"]' },
  {
    title: 'three values are no pair',
    codec: C.tuple(C.int32, C.int32),
    json: '[1,2,3]',
    refused: 'Expected type number, got undefined',
  },
  {
    title: 'a pair whose first is no list, although a missing one would be empty',
    codec: C.tuple(C.array(C.int32), C.orAbsent(C.int32)),
    json: '[["a"],1]',
    refused: 'Expected type number, got string',
  },
  { title: 'the left of two sides', codec: C.either(C.int32, C.text), json: '{"L":1,"R":"a"}', written: '{"L":1}' },
  { title: 'neither side', codec: C.either(C.int32, C.text), json: '{}', refused: 'Missing either L or R side {}' },
  {
    title: 'a record with a default and a key it does not know',
    codec: Due,
    json: '{"more":1,"due":5}',
    value: { due: 5, exact: true },
    written: '{"due":5,"exact":true}',
  },
  {
    title: 'a record without a required key',
    codec: Due,
    json: '{"alertBefore":1}',
    refused: 'Failed to read Due.due: Instant',
  },
  {
    title: 'an optional key holds no null',
    codec: Due,
    json: '{"due":1,"alertBefore":null}',
    refused: 'Failed to read Due.alertBefore: IntExpected type number, got object',
  },
  {
    title: 'a member names its type last',
    codec: Owner,
    json: '{"userId":"a","due":{"due":1,"exact":false},"__tpe":"User"}',
    value: { __tpe: 'User', userId: 'a', due: { due: 1, exact: false } },
  },
  {
    title: 'a member without fields ignores others',
    codec: Owner,
    json: '{"userId":1,"__tpe":"Nobody"}',
    written: '{"__tpe":"Nobody"}',
  },
  {
    title: 'a failure names the way to its place',
    codec: Owner,
    json: '{"__tpe":"User","userId":"a","due":{"due":true}}',
    refused:
      'Failed to read User.due: DueFailed to read Due.due: InstantExpected number or string as Instant , got true',
  },
  {
    title: 'an inherited name is no member',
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
])('%s stands for an absent or a present value', (json, value) => {
  expect(C.orAbsent(C.int32).read(JSON.parse(json))).toBe(value);
});

test('a failure can be logged without the value that caused it', () => {
  const failure = Owner.read({ __tpe: 'User', userId: 'a', due: { due: 'my secret' } }) as JsonFailure;
  expect(failure.message).toContain('my secret');
  expect(failure.place).toBe(
    'Failed to read User.due: DueFailed to read Due.due: InstantExpected number or string as Instant , got ',
  );
  expect(JSON.stringify({ failure })).not.toContain('secret');
  expect(inspect(failure)).not.toContain('secret'); // as a console shows it
});

test('a value nested without end is refused, not fatal', () => {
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

// A reader that begins anew at each letter would go on for minutes, until the test's time is over.
test.each([
  ['number', C.double, '1'],
  ['id', id, '-'],
])('an endless %s is refused', (_, codec, letter) => {
  expect(codec.read(`${letter.repeat(1_000_000)}x`)).toBeInstanceOf(JsonFailure);
});

test('what is read twice is equal by value', () => {
  const read = () => C.set(Owner).read([{ __tpe: 'User', userId: 'a' }, { __tpe: 'Nobody' }]);
  expect(same(read(), read())).toBe(true);
});

test('a value of no member is not written', () => {
  expect((Owner.write({ __tpe: 'Stranger' } as never) as JsonFailure).message).toMatch(/^Invalid type received/);
});
