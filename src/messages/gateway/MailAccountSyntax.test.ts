import { expect, test } from 'vitest';
import { read } from '../../../test/read';
import type { GatewayId, SkillId, WorkspaceId } from '../shared/Ids';
import type { UserInfo } from '../user/UserInfo';
import { type ConfiguredGateway, GatewayUpdate } from './GatewayUpdate';
import * as MailAccountSyntax from './MailAccountSyntax';

const [first, second, shop, office] = [1, 2, 3, 4].map((n) => `0000000${n}-0000-1000-8000-000000000000`);
const skills = (...names: string[]) => new Set(names as SkillId[]);
const user = (own: ReadonlySet<SkillId>, role: 'User' | 'Administrator' = 'User') => ({
  skills: own,
  roles: new Set([role]),
  workspaces: new Set([{ workspaceId: shop as WorkspaceId }]) as unknown as UserInfo['workspaces'],
});

test.each([
  ['a user with the skill', user(skills('sales')), undefined, shop, true],
  ['a user with another skill', user(skills('support')), undefined, shop, false],
  ['a user whose overridden skills contain the skill', user(skills()), skills('sales'), shop, true],
  ['a user with the skill and an empty set of overridden skills', user(skills('sales')), skills(), shop, true],
  ['a user with the skill in another workspace', user(skills('sales')), skills('sales'), office, false],
  ['an administrator', user(skills(), 'Administrator'), undefined, shop, true],
  ['an administrator of another workspace', user(skills(), 'Administrator'), undefined, office, false],
  ['a user with the skill, from an account without a workspace', user(skills('sales')), undefined, undefined, true],
  ['a user without the skill, from an account without a workspace', user(skills()), undefined, undefined, false],
])('decides who may send from an account: %s', (_, sender, overridden, workspaceId, usable) => {
  const account = { skill: 'sales' as SkillId, ...(workspaceId && { workspaceId: workspaceId as WorkspaceId }) };
  expect(MailAccountSyntax.isUsableBy(account, sender, overridden)).toBe(usable);
});

const account = (skill: string, aliases: readonly object[] = []) => ({
  email: 'other@a.example',
  password: '',
  skill,
  dueAfter: 0,
  sendDueAfter: 0,
  aliases,
});
const mailGateway = (__tpe: string, gwId: unknown, accounts: object) => {
  const server = { serverAddress: 'a', serverPort: 25 };
  const json = { __tpe, gwId, label: '', smtp: server, imap: server, accounts, accountState: {} };
  return read(GatewayUpdate, json) as ConfiguredGateway;
};

test('returns the permitted addresses of all mail gateways in the given order, without aliases', () => {
  const gateways = new Map<GatewayId, ConfiguredGateway>([
    [
      second as GatewayId,
      mailGateway('MailGateway', second, {
        'z@a.example': account('sales', [account('sales')]),
        'support@a.example': account('support'),
        'a@a.example': account('sales'),
      }),
    ],
    [
      shop as GatewayId,
      {
        __tpe: 'AndroidGateway',
        gwId: shop as GatewayId,
        label: '',
        manufacturer: '',
        model: '',
        ping: 0,
        taskTimeout: 0,
      },
    ],
    [first as GatewayId, mailGateway('MailgunGateway', first, { 'z@a.example': account('sales') })],
  ]);
  expect(MailAccountSyntax.validAccountsForUser(gateways.values(), user(skills('sales')))).toEqual([
    [second, 'z@a.example'],
    [second, 'a@a.example'],
    [first, 'z@a.example'],
  ]);
  expect(MailAccountSyntax.validAccountsForUser(gateways.values(), user(skills()), skills('support'))).toEqual([
    [second, 'support@a.example'],
  ]);
  expect(MailAccountSyntax.validAccountsForUser(gateways.values(), undefined)).toEqual([]);
});
