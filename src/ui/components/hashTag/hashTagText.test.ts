import { expect, test } from 'vitest';
import type { HashTagConfig } from '../../../messages/config/HashTagConfig';
import { completeHashTag, hashTagsIn, suggestHashTags, updateHashTags } from './hashTagText';

const configs = ['Urgent', 'Return', 'purchase', 'Čeština', '$&'].map(
  (hashTag) => ({ id: hashTag as string, hashTag }) as HashTagConfig,
);
/** Splits a text such as "call #ur|" into the text itself and the cursor position, which "|" marks. */
const splitAtCursor = (marked: string) => [marked.replace('|', ''), marked.indexOf('|')] as const;

test.each<[string, string, readonly string[]]>([
  ['ignoring case, up to a punctuation mark', '#URGENT. and #return: no #other, #', ['Urgent', 'Return']],
  ['each only once', '#urgent #Urgent', ['Urgent']],
  ['with diacritics', 'Kurz #čeština', ['Čeština']],
  ['with diacritics that a keyboard sends as separate characters', 'Kurz #Čeština'.normalize('NFD'), ['Čeština']],
  ['between pasted line breaks', 'One\r\n#Return\r\nTwo', ['Return']],
  ['only whole names', '#Urgently', []],
])('finds the configured hashtags in a text: %s', (_, text, expected) => {
  expect([...hashTagsIn(text, configs)]).toEqual(expected.map((hashTagId) => ({ __tpe: 'SimpleHashTag', hashTagId })));
});

test('editing the text keeps hashtags that were attached without being in it', () => {
  const before = { text: '#Urgent #Return', hashTags: hashTagsIn('#Urgent #Return #purchase', configs) };
  const after = updateHashTags(before, hashTagsIn('#Return #Čeština', configs), configs);
  expect([...after].map(({ hashTagId }) => hashTagId)).toEqual(['purchase', 'Return', 'Čeština']);
});

test.each<[string, string, readonly string[]]>([
  ['whose names contain the typed part, sorted by name', 'call #ur|', ['purchase', 'Return', 'Urgent']],
  ['all of them after a bare "#"', 'call #|', ['$&', 'purchase', 'Return', 'Urgent', 'Čeština']],
  ['in the middle of a text, after an emoji', '👍#ret| 👍 #ur', ['Return']],
  ['with diacritics', '#ČEŠ|', ['Čeština']],
  ['none after a blank', '#ur |', []],
  ['none after a line break', '#ur\n|', []],
  ['none without a "#"', 'ur|', []],
])('suggests hashtags: %s', (_, marked, expected) => {
  const [text, cursor] = splitAtCursor(marked);
  expect(suggestHashTags(text, cursor, configs).map(({ hashTag }) => hashTag)).toEqual(expected);
});

test.each([
  ['at the end', 'call #ur|', 0, 'call #Urgent |'],
  ['in the middle', '👍 #a, #ur| 👍 #b', 0, '👍 #a, #Urgent | 👍 #b'],
  ['with a name of special characters', '#|', 4, '#$& |'],
  ['with the cursor at position 0', '|call #ur', 0, 'call #Urgent |'],
])('replaces the typed part of a hashtag with the chosen one: %s', (_, marked, config, expected) => {
  const { text, cursor } = completeHashTag(...splitAtCursor(marked), configs[config]!);
  expect([text, cursor]).toEqual(splitAtCursor(expected));
});
