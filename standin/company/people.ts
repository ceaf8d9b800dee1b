import type { UserId } from '../../src/messages/shared/Ids';
import { czech, english } from '../../src/messages/shared/Language';
import type { UserIn } from '../../src/messages/user/UserIn';
import type { QuelvanRole, UserInfo } from '../../src/messages/user/UserInfo';
import * as UserInfoSyntax from '../../src/messages/user/UserInfoSyntax';
import { makeChance } from './chance';
import type { Usage } from './company';
import {
  type Aux,
  auxes,
  ccId,
  founded,
  type Skill,
  skillSet,
  type Team,
  teams,
  type Workspace,
  workspaces,
} from './configuration';
import { ago, day, minute, timeOfDay } from './times';

/** The password of every user in the sample company. */
export const password = 'welcome';

type StateName = Workspace | Aux;
type Row = readonly [name: string, position: string, skills: readonly Skill[], place?: StateName, minutes?: number];

/** The users by team. The first user of each team leads it. Users without a `place` are not at work today. */
const staff: Readonly<Record<Team, readonly Row[]>> = {
  care: [
    ['Ann Baker', 'Head of customer care', ['orders', 'complaints', 'billing', 'vip', 'cs', 'en'], 'care', 95],
    ['Jana Malá', 'Customer care agent', ['orders', 'complaints', 'cs', 'en'], 'care', 140],
    ['Lucie Horáková', 'Customer care agent', ['orders', 'complaints', 'cs'], 'care', 62],
    ['Oliver Hughes', 'Customer care agent', ['orders', 'complaints', 'en', 'de'], 'break', 6],
    ['Tereza Benešová', 'Customer care agent', ['orders', 'billing', 'cs', 'de'], 'care', 12],
    ['David Procházka', 'Customer care agent', ['complaints', 'cs', 'en'], 'lunch', 28],
    ['Emily Clarke', 'Customer care agent', ['orders', 'vip', 'en'], 'mail', 48],
    ['Veronika Kučerová', 'Trainee', ['orders', 'cs'], 'training', 75],
    ['Adam Růžička', 'Customer care agent', ['complaints', 'billing', 'cs'], 'break', 21],
    ['Klára Jelínková', 'Customer care agent', ['orders', 'cs', 'en']],
  ],
  support: [
    ['Pavel Veselý', 'Head of technical support', ['internet', 'phones', 'outages', 'cs', 'en'], 'meeting', 35],
    ['Petr Dvořák', 'Support engineer', ['internet', 'phones', 'outages', 'installation', 'cs', 'en'], 'support', 110],
    ['Zuzana Sedláčková', 'Support engineer', ['internet', 'outages', 'cs'], 'support', 54],
    ['James Cooper', 'Support engineer', ['phones', 'internet', 'en', 'de'], 'support', 8],
    ['Ondřej Fiala', 'Network engineer', ['internet', 'outages', 'cs'], 'home', 170],
    ['Kateřina Doležalová', 'Support engineer', ['phones', 'cs'], 'lunch', 51],
    ['Harry Evans', 'Support engineer', ['internet', 'en'], 'support', 31],
    ['Vojtěch Zeman', 'Support engineer', ['internet', 'phones', 'cs']],
  ],
  sales: [
    ['Martin Novotný', 'Head of sales', ['offers', 'orders', 'vip', 'cs', 'en'], 'sales', 88],
    ['Sophie Turner', 'Account manager', ['offers', 'vip', 'en', 'de'], 'road', 66],
    ['Jakub Černý', 'Account manager', ['offers', 'orders', 'cs'], 'sales', 23],
    ['Barbora Pokorná', 'Account manager', ['offers', 'vip', 'cs', 'en'], 'meeting', 140],
    ['Daniel Wright', 'Sales assistant', ['offers', 'orders', 'en'], 'sales', 150],
    ['Nikola Marešová', 'Sales assistant', ['orders', 'cs'], 'doctor', 40],
    ['Filip Urban', 'Account manager', ['offers', 'cs']],
  ],
  field: [
    ['Josef Beneš', 'Head of field service', ['installation', 'cs'], 'desk', 120],
    ['Marek Krejčí', 'Technician', ['installation', 'internet', 'cs'], 'road', 45],
    ['Radek Blažek', 'Technician', ['installation', 'phones', 'cs'], 'road', 130],
    ['Lukáš Vaněk', 'Technician', ['installation', 'internet', 'cs', 'en'], 'road', 15],
    ['Štěpán Kratochvíl', 'Technician', ['installation', 'cs']],
  ],
  billing: [
    ['Alena Navrátilová', 'Head of billing', ['billing', 'cs'], 'desk', 160],
    ['Charlotte Reed', 'Accountant', ['billing', 'en'], 'desk', 100],
    ['Ivana Šimková', 'Accountant', ['billing', 'cs'], 'home', 180],
    ['Michal Říha', 'Accountant', ['billing', 'complaints', 'cs']],
  ],
  office: [
    ['Tomáš Král', 'IT manager', ['internet', 'phones', 'cs', 'en'], 'desk', 77],
    ['Helena Vávrová', 'Managing director', ['vip', 'cs', 'en', 'de'], 'meeting', 20],
    ['George Palmer', 'HR manager', ['en'], 'home', 85],
    ['Simona Bartošová', 'Marketing', ['offers', 'cs', 'en'], 'desk', 34],
  ],
};
const administrators = ['Tomáš Král', 'Helena Vávrová'];
/** Deactivated users. Clients still get their profiles, to show their names in old data. */
const formerStaff = ['Rudolf Hanzl'];
const invitedAddresses = ['robert@example.com', 'grace@example.com'];

const workspacesOf: Readonly<Record<Team, readonly Workspace[]>> = {
  care: ['care', 'support'],
  support: ['support'],
  sales: ['sales', 'care'],
  field: ['support'],
  billing: ['care'],
  office: ['care', 'sales', 'support'],
};

export const withoutAccents = (text: string) => text.normalize('NFD').replace(/[\u0300-\u036f]/g, '');

const rolesOf = (name: string, leads: boolean): ReadonlySet<QuelvanRole> => {
  const roles: QuelvanRole[] = ['User'];
  if (leads) roles.push('TeamLeader');
  if (administrators.includes(name)) roles.push('Administrator');
  return new Set(roles);
};

const isWorkspace = (place: StateName): place is Workspace => place in workspaces;
const makeUserState = (place: StateName, since: number): UserIn =>
  isWorkspace(place)
    ? { __tpe: 'Workspace', workspaceId: workspaces[place].id, since, status: { __tpe: 'Open' } }
    : { __tpe: 'Aux', auxId: auxes[place].id, since };

/** Creates the users of the company, with their current states and the pending invitations. */
export const makeSamplePeople = () => {
  const chance = makeChance(2);
  const userStates = new Map<UserId, UserIn>();
  const usage = new Map<UserId, Usage>();
  const offHook = new Set<UserId>();
  const invited = new Map<UserId, number>();
  const people: UserInfo[] = [];

  for (const [team, rows] of Object.entries(staff) as [Team, readonly Row[]][]) {
    for (const [index, [name, position, skills, place, minutes = 0]] of rows.entries()) {
      const [firstName = '', lastName = ''] = name.split(' ');
      const joined = founded + chance.below(1000) * day;
      const id = chance.id<'User'>(joined);
      people.push({
        ...UserInfoSyntax.makeInvitedUser(id, `${withoutAccents(firstName).toLowerCase()}@example.com`),
        firstName,
        lastName,
        lang: skills.includes('cs') ? czech : english,
        memberOf: new Set([teams[team].id]),
        skills: skillSet(skills),
        ...(chance.happens(0.75) && { avatar: chance.id<'Avatar'>(joined) }),
        roles: rolesOf(name, index === 0),
        permissions: new Set(index === 0 ? ['Communication', 'Team', 'Stats'] : ['Communication']),
        position,
        workspaces: new Set(workspacesOf[team].map((workspace) => ({ ccId, workspaceId: workspaces[workspace].id }))),
      });
      if (!place) continue;
      userStates.set(id, makeUserState(place, ago(minutes * minute)));
      usage.set(id, {
        aux: new Map([[auxes.break.id, chance.below(50) * minute]]),
        workspace: new Map(isWorkspace(place) ? [[workspaces[place].id, chance.below(120) * minute]] : []),
      });
      if (isWorkspace(place) && index > 1 && chance.happens(0.4)) offHook.add(id);
    }
  }
  for (const name of formerStaff) {
    const [firstName = '', lastName = ''] = name.split(' ');
    const id = chance.id<'User'>(founded);
    const user = UserInfoSyntax.makeInvitedUser(id, `${withoutAccents(firstName).toLowerCase()}@example.com`);
    people.push({ ...user, firstName, lastName, deactivated: timeOfDay(-90, 16) });
  }
  for (const [index, address] of invitedAddresses.entries()) {
    const since = timeOfDay(-1 - index, 9);
    const id = chance.id<'User'>(since);
    people.push(UserInfoSyntax.makeInvitedUser(id, address));
    invited.set(id, since);
  }
  return { people, userStates, usage, offHook, invited };
};
