import { set, type Type, taggedUnion } from '../../core/Codec';
import { SkillId } from '../shared/Ids';

/** Selects which statistics keys a counter includes. */
export const SKeyQueryFilter = taggedUnion('SKeyQueryFilter', { NoKey: {}, Skills: { skills: set(SkillId) } });
export type SKeyQueryFilter = Type<typeof SKeyQueryFilter>;
