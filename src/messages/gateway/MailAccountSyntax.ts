import type { GatewayId, MailAccountName, SkillId } from '../shared/Ids';
import type { UserInfo } from '../user/UserInfo';
import type { ConfiguredGateway } from './GatewayUpdate';
import type { MailAccount } from './MailAccount';

type Sender = Pick<UserInfo, 'roles' | 'skills' | 'workspaces'>;

/**
 * Whether the user may send from the account. Elsewhere, `overriddenSkills` replace the user's own skills, but here
 * both count.
 */
export const isUsableBy = (
  { skill, workspaceId }: Pick<MailAccount, 'skill' | 'workspaceId'>,
  user: Sender,
  overriddenSkills?: ReadonlySet<SkillId>,
): boolean =>
  (workspaceId === undefined || [...user.workspaces].some((workspace) => workspace.workspaceId === workspaceId)) &&
  (user.roles.has('Administrator') || user.skills.has(skill) || overriddenSkills?.has(skill) === true);

/** Returns the addresses that the user may send from, each with the id of its gateway. */
export const validAccountsForUser = (
  gateways: Iterable<ConfiguredGateway>,
  user: Sender | undefined,
  overriddenSkills?: ReadonlySet<SkillId>,
): readonly (readonly [GatewayId, MailAccountName])[] => {
  if (!user) return [];
  return [...gateways].flatMap((gateway) =>
    'accounts' in gateway
      ? [...gateway.accounts]
          .filter(([, account]) => isUsableBy(account, user, overriddenSkills))
          .map(([address]) => [gateway.gwId, address] as const)
      : [],
  );
};
