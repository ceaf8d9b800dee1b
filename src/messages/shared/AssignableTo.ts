import { type Codec, lazy, set, taggedUnion } from '../../core/Codec';
import { SkillId, TeamId, UserId } from './Ids';

/** The users, skills or teams that a task can be assigned to. */
export type AssignableTo =
  | { readonly __tpe: 'Users'; readonly users: ReadonlySet<UserId> }
  | { readonly __tpe: 'Skills'; readonly skill: ReadonlySet<SkillId> }
  | { readonly __tpe: 'Teams'; readonly teams: ReadonlySet<TeamId> }
  | { readonly __tpe: 'EitherOf'; readonly options: ReadonlySet<AssignableTo> };
export const AssignableTo: Codec<AssignableTo> = lazy('AssignableTo', () => members);

const members = taggedUnion('AssignableTo', {
  Users: { users: set(UserId) },
  Skills: { skill: set(SkillId) },
  Teams: { teams: set(TeamId) },
  EitherOf: { options: set(AssignableTo) },
});
