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
/** A hashtag with one action for each given set of required skills. */
const hashTagRequiring = (...actions: ReadonlySet<SkillId>[]) =>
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
  ['the hashtag has no actions', config(), undefined, true],
  ['the hashtag is inactive', config({ active: false }), undefined, false],
  ['the hashtag is for contacts', config({ scope: 'Contact' }), undefined, false],
  ['the value of the hashtag is a link', config({ tpe: { __tpe: 'ValueHashTag', valueType: link } }), undefined, false],
  [
    'the value of the hashtag is a number',
    config({ tpe: { __tpe: 'ValueHashTag', valueType: { __tpe: 'IntValueType' } } }),
    undefined,
    true,
  ],
  ['one of the actions requires no skill', hashTagRequiring(ids('A'), ids()), undefined, true],
  ['the task has more than the required skills', hashTagRequiring(ids('A', 'B')), skills('A', 'B', 'C'), true],
  ['the task has only some of the required skills', hashTagRequiring(ids('A', 'B')), skills('A'), false],
  ['the skill of the task differs in letter case', hashTagRequiring(ids('A')), skills('a'), false],
  ['the task is assignable to users instead of skills', hashTagRequiring(ids('A')), someone, false],
  ['the task is assignable to anyone', hashTagRequiring(ids('A')), undefined, false],
  [
    'the required skills are spread over alternatives',
    hashTagRequiring(ids('A', 'B')),
    eitherOf(skills('A'), eitherOf(someone, skills('B'))),
    true,
  ],
  ['only one of the actions applies', hashTagRequiring(ids('B'), ids('A')), skills('A'), true],
])('decides whether users can choose a hashtag when closing a task: %s', (_, hashTag, assignableTo, offered) => {
  expect(HashTagConfigSyntax.isOfferedOnTaskClose(hashTag, assignableTo ? { assignableTo } : {})).toBe(offered);
});
