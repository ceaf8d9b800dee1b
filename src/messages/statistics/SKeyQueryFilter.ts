import { family, set, type Type } from '../../core/Codec';
import { SkillId } from '../shared/Ids';

/** Which statistics keys a counter covers. */
export const SKeyQueryFilter = family('SKeyQueryFilter', { NoKey: {}, Skills: { skills: set(SkillId) } });
export type SKeyQueryFilter = Type<typeof SKeyQueryFilter>;
