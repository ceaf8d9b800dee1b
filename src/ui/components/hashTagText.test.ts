import { expect, test } from 'vitest';
import type { HashTagConfig } from '../../messages/config/HashTagConfig';
import { completeHashTag, hashTagsAfter, hashTagsIn, suggestedHashTags } from './hashTagText';

const configs = ['Urgent', 'Return', 'purchase', 'Čeština', '$&'].map(
  (hashTag) => ({ id: hashTag as string, hashTag }) as HashTagConfig,
);
/** With the cursor in the place of "|". */
const at = (marked: string) => [marked.replace('|', ''), marked.indexOf('|')] as const;

test.each<[string, string, readonly string[]]>([
  ['in any case, and up to a sign', '#URGENT. and #return: no #other, #', ['Urgent', 'Return']],
  ['each once', '#urgent #Urgent', ['Urgent']],
  ['with diacritics', 'Kurz #čeština', ['Čeština']],
  ['with diacritics that a keyboard sends apart', 'Kurz #Čeština'.normalize('NFD'), ['Čeština']],
  ['on pasted lines', 'One\r\n#Return\r\nTwo', ['Return']],
  ['only whole ones', '#Urgently', []],
])('a text tells its configured hashtags: %s', (_, text, expected) => {
  expect([...hashTagsIn(text, configs)]).toEqual(expected.map((hashTagId) => ({ __tpe: 'SimpleHashTag', hashTagId })));
});

test('an edited text keeps the hashtags that it never spelled', () => {
  const before = { text: '#Urgent #Return', hashTags: hashTagsIn('#Urgent #Return #purchase', configs) };
  const after = hashTagsAfter(before, hashTagsIn('#Return #Čeština', configs), configs);
  expect([...after].map(({ hashTagId }) => hashTagId)).toEqual(['purchase', 'Return', 'Čeština']);
});

test.each<[string, string, readonly string[]]>([
  ['that contain what was typed, by name', 'call #ur|', ['purchase', 'Return', 'Urgent']],
  ['all of them behind a bare sign', 'call #|', ['$&', 'purchase', 'Return', 'Urgent', 'Čeština']],
  ['in the middle of a text, behind an emoji', '👍#ret| 👍 #ur', ['Return']],
  ['with diacritics', '#ČEŠ|', ['Čeština']],
  ['none behind a blank', '#ur |', []],
  ['none behind a new line', '#ur\n|', []],
  ['none without a sign', 'ur|', []],
])('hashtags are offered: %s', (_, marked, expected) => {
  const [text, cursor] = at(marked);
  expect(suggestedHashTags(text, cursor, configs).map(({ hashTag }) => hashTag)).toEqual(expected);
});

test.each([
  ['at the end', 'call #ur|', 0, 'call #Urgent |'],
  ['in the middle', '👍 #a, #ur| 👍 #b', 0, '👍 #a, #Urgent | 👍 #b'],
  ['with a name of special signs', '#|', 4, '#$& |'],
  ['with the cursor before everything', '|call #ur', 0, 'call #Urgent |'],
])('a chosen hashtag takes the place of what was typed of it: %s', (_, marked, config, expected) => {
  const { text, cursor } = completeHashTag(...at(marked), configs[config]!);
  expect([text, cursor]).toEqual(at(expected));
});
