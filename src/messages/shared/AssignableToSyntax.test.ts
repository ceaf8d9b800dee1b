import { expect, test } from 'vitest';
import type { AssignableTo } from './AssignableTo';
import * as AssignableToSyntax from './AssignableToSyntax';
import type { SkillId, TeamId, UserId } from './Ids';

const ids = <A extends string>(...names: string[]) => new Set(names as A[]);
const users: AssignableTo = { __tpe: 'Users', users: ids<UserId>('eve') };
const skills: AssignableTo = { __tpe: 'Skills', skill: ids<SkillId>('sales') };
const teams: AssignableTo = { __tpe: 'Teams', teams: ids<TeamId>('night') };

const choices: readonly [string, readonly AssignableTo[], AssignableTo | undefined][] = [
  ['nothing', [], undefined],
  ['users', [users], users],
  ['skills', [skills], skills],
  ['teams', [teams], teams],
  ['skills and teams', [skills, teams], { __tpe: 'EitherOf', options: new Set([skills, teams]) }],
  ['all three', [users, skills, teams], { __tpe: 'EitherOf', options: new Set([users, skills, teams]) }],
];
test.each(choices)('combines a selection of %s', (_, chosen, expected) => {
  const given = <A>(part: AssignableTo, of: ReadonlySet<A>) => (chosen.includes(part) ? of : new Set<A>());
  const result = AssignableToSyntax.fromParts(
    given(users, users.users),
    given(skills, skills.skill),
    given(teams, teams.teams),
  );
  expect(result).toEqual(expected);
  // `toEqual` ignores the order of sets, but the options have to be sent in this order.
  if (result?.__tpe === 'EitherOf') expect([...result.options]).toEqual(chosen);
});

test('finds each id once, however deeply the alternatives are nested', () => {
  const more: AssignableTo = { __tpe: 'Skills', skill: ids<SkillId>('sales', 'support') };
  const inner: AssignableTo = { __tpe: 'EitherOf', options: new Set([skills, teams]) };
  const outer: AssignableTo = { __tpe: 'EitherOf', options: new Set([inner, more, users]) };
  expect(AssignableToSyntax.skills(outer)).toEqual(ids('sales', 'support'));
  expect(AssignableToSyntax.teams(outer)).toEqual(ids('night'));
  expect(AssignableToSyntax.users(outer)).toEqual(ids('eve'));
  expect(AssignableToSyntax.skills(users)).toEqual(ids());
});
