import { expect, test } from 'vitest';
import { JsonFailure } from '../../core/JsonFailure';
import { fromKeyString, SKey } from './SKey';

const [a, b] = [1, 2].map((n) => `0000000${n}-0000-1000-8000-000000000000`);

test.each([
  ['', { __tpe: 'NoKey' }, ''],
  ['U', { __tpe: 'NoKey' }, ''],
  [`uk${a}`, { __tpe: 'NoKey' }, ''],
  ['SKsales', { __tpe: 'SkillKey', skillId: 'sales' }],
  [`SKsales|${a}`, { __tpe: 'SkillKey', skillId: 'sales', id: a }],
  [`SK|${a}`, { __tpe: 'SkillKey', skillId: '', id: a }],
  ['SK', { __tpe: 'SkillKey', skillId: '' }],
  ['SKsales|', { __tpe: 'SkillKey', skillId: 'sales|' }],
  ['SKa|b|c', { __tpe: 'SkillKey', skillId: 'a|b|c' }],
  [`UK${a}`, { __tpe: 'UserKey', userId: a }],
  [`UF${a}`, { __tpe: 'UserKey', userId: a }, `UK${a}`],
  [`CK${a}|${b}`, { __tpe: 'ContactKey', first: a, second: b }],
  [`XU${a}`, { __tpe: 'UserAuxKeyOfUser', userId: a }],
  [`XU${a}|${b}`, { __tpe: 'UserAuxKeyOfUser', userId: a, auxId: b }],
  [`XA${a}`, { __tpe: 'UserAuxKeyOfAux', auxId: a }],
  [`WU${a}|${b}`, { __tpe: 'UserWorkSpaceKey', userId: a, workspaceId: b }],
  [`WS${a}`, { __tpe: 'WorkSpaceKey', workspaceId: a }],
  [`HU${a}|${b}`, { __tpe: 'UserHashTagKeyOfUser', userId: a, hashTagId: b }],
  [
    `HU${a}|${b}|gold|more`,
    { __tpe: 'UserHashTagKeyOfUser', userId: a, hashTagId: b, value: 'gold' },
    `HU${a}|${b}|gold`,
  ],
  [`HU${a}|${b}||-`, { __tpe: 'UserHashTagKeyOfUser', userId: a, hashTagId: b, value: '' }],
  [`HT${a}`, { __tpe: 'HashTagKey', hashTagId: a }],
  [`HT${a}|gold`, { __tpe: 'HashTagKey', hashTagId: a, value: 'gold' }],
])('reads and writes the key "%s"', (text, key, written = text) => {
  expect(SKey.read(text)).toEqual(key);
  expect(SKey.write(key as SKey)).toBe(written);
});

test.each([
  ['SKsales|1', 'Invalid UUID string: 1'],
  [`CK${a}`, `Invalid id : CK${a}`],
  ['CK|', 'Invalid id : CK|'],
  [`CKx|y`, 'Invalid UUID string: x'],
  [`XU${a}|${b}|${a}`, `Invalid UUID string: ${a}|${b}|${a}`],
  [`WU${a}`, `Unexpected SKey for WU : ${a}`],
  [`HU${a}|`, `Invalid id : HU${a}|`],
  ['HT', 'Invalid UUID string: '],
  ['HT|', 'Invalid number of parameters for HT skey : HT|'],
])('rejects the invalid key "%s"', (text, message) => {
  const failure = fromKeyString(text);
  expect(failure instanceof JsonFailure && failure.message).toBe(message);
});
