import type { HashTagConfig } from '../src/messages/config/HashTagConfig';
import type { SkillInfo } from '../src/messages/config/SkillInfo';
import type { HashTagId, SkillId, UserId } from '../src/messages/shared/Ids';
import type { UserInfo } from '../src/messages/user/UserInfo';

export const makeSkill = (shape: SkillInfo['shape'], colorScheme: number) => ({ shape, colorScheme }) as SkillInfo;
export const shapes = ['circle', 'square', 'triangle'] as const;
const names = ['Reklamace', 'VIP', 'Floor 3', 'Čeština'];
export const hashTags = names.map((name) => ({ __tpe: 'SimpleHashTag', hashTagId: name as HashTagId }) as const);
export const configs = new Map(
  names.map((name) => [name as HashTagId, { id: name as string, hashTag: name } as HashTagConfig]),
);

export const users = ['Ann Lee', 'Petr Novák', 'Jana Nejedlá-Hrabalová'].map((name) => {
  const [firstName, lastName] = name.split(' ');
  return { id: name as UserId, firstName, lastName } as UserInfo;
});
export const skills = names.map((label, scheme) => ({
  ...makeSkill(shapes[scheme % 3]!, scheme),
  id: label as SkillId,
  label,
}));
export const startTime = Date.now() - 58_000;
