import { expect, test } from 'vitest';
import type { AssignableTo } from '../shared/AssignableTo';
import type { HashTagId, SkillId, UserId } from '../shared/Ids';
import type { HashTagConfig } from './HashTagConfig';
import * as HashTagConfigSyntax from './HashTagConfigSyntax';

const ids = (...names: string[]) => new Set(names as SkillId[]);
const config = (change: Partial<HashTagConfig> = {}): HashTagConfig => ({
  id: 'a' as HashTagId,
  hashTag: 'sold',
  actions: [],
  tpe: { __tpe: 'SimpleHashTag' },
  scope: 'CloseTask',
  active: true,
  ...change,
});
/** With one action for each set of required skills. */
const requiring = (...actions: ReadonlySet<SkillId>[]) =>
  config({
    actions: actions.map((requireSkills) => ({
      name: '',
      condition: { __tpe: 'HashTagSkillCondition', requireSkills },
      requireHashTags: [],
      tpe: { __tpe: 'NoAction' },
    })),
  });
const skills = (...names: string[]): AssignableTo => ({ __tpe: 'Skills', skill: ids(...names) });
const eitherOf = (...options: AssignableTo[]): AssignableTo => ({ __tpe: 'EitherOf', options: new Set(options) });
const someone: AssignableTo = { __tpe: 'Users', users: new Set(['A' as UserId]) };
const link = { __tpe: 'LinkValueType', origin: '', path: '', linkTarget: 'Quelvan' } as const;

test.each<[string, HashTagConfig, AssignableTo | undefined, boolean]>([
  ['without actions for every task', config(), undefined, true],
  ['not while inactive', config({ active: false }), undefined, false],
  ['not when meant for contacts', config({ scope: 'Contact' }), undefined, false],
  ['not with a link as its value', config({ tpe: { __tpe: 'ValueHashTag', valueType: link } }), undefined, false],
  [
    'with a number as its value',
    config({ tpe: { __tpe: 'ValueHashTag', valueType: { __tpe: 'IntValueType' } } }),
    undefined,
    true,
  ],
  ['for every task when one action requires no skill', requiring(ids('A'), ids()), undefined, true],
  ['for a task with more than the required skills', requiring(ids('A', 'B')), skills('A', 'B', 'C'), true],
  ['not for a task with some of them', requiring(ids('A', 'B')), skills('A'), false],
  ['not for a task with a skill in other letters', requiring(ids('A')), skills('a'), false],
  ['not for a task that names no skills', requiring(ids('A')), someone, false],
  ['not for a task open to nobody in particular', requiring(ids('A')), undefined, false],
  [
    'for skills spread over alternatives',
    requiring(ids('A', 'B')),
    eitherOf(skills('A'), eitherOf(someone, skills('B'))),
    true,
  ],
  ['when one of its actions applies', requiring(ids('B'), ids('A')), skills('A'), true],
])('a hashtag is offered on closing %s', (_, hashTag, assignableTo, offered) => {
  expect(HashTagConfigSyntax.isOfferedOnTaskClose(hashTag, assignableTo ? { assignableTo } : {})).toBe(offered);
});
