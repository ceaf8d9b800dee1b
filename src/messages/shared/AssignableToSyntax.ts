import type { AssignableTo } from './AssignableTo';
import type { SkillId, TeamId, UserId } from './Ids';

/** Combines users, skills and teams into one value. Returns undefined if all three sets are empty. */
export const fromParts = (
  users: ReadonlySet<UserId>,
  skill: ReadonlySet<SkillId>,
  teams: ReadonlySet<TeamId>,
): AssignableTo | undefined => {
  const options: AssignableTo[] = [];
  if (users.size > 0) options.push({ __tpe: 'Users', users });
  if (skill.size > 0) options.push({ __tpe: 'Skills', skill });
  if (teams.size > 0) options.push({ __tpe: 'Teams', teams });
  return options.length > 1 ? { __tpe: 'EitherOf', options: new Set(options) } : options[0];
};

const collectIds =
  <A>(idsOf: (of: AssignableTo) => Iterable<A>) =>
  (of: AssignableTo): ReadonlySet<A> => {
    const inner = collectIds(idsOf);
    return new Set(of.__tpe === 'EitherOf' ? [...of.options].flatMap((option) => [...inner(option)]) : idsOf(of));
  };

/** `users`, `skills` and `teams` return all ids of their type, including those inside `EitherOf`. */
export const users = collectIds((of) => (of.__tpe === 'Users' ? of.users : []));
export const skills = collectIds((of) => (of.__tpe === 'Skills' ? of.skill : []));
export const teams = collectIds((of) => (of.__tpe === 'Teams' ? of.teams : []));
