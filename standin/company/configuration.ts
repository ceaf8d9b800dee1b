import type { HashTagConfig } from '../../src/messages/config/HashTagConfig';
import type { SkillInfo, SkillShape } from '../../src/messages/config/SkillInfo';
import type { UserAux } from '../../src/messages/config/UserAux';
import type { HashTag } from '../../src/messages/shared/HashTag';
import type { HashTagId, SkillId } from '../../src/messages/shared/Ids';
import type { RegionCode } from '../../src/messages/shared/RegionCode';
import type { TeamInfo } from '../../src/messages/user/TeamInfo';
import type { WorkspaceConfig } from '../../src/messages/workspace/WorkspaceConfig';
import { makeChance } from './chance';
import { day, hour, minute } from './times';

const chance = makeChance(1);
/** When the company started to use the service. */
export const founded = Date.UTC(2021, 2, 1, 8);

/** The id of the company, which is also the id of its address book. */
export const ccId = chance.id<never>(founded);
export const region = 'CZ' as RegionCode;

const mapTable = <Row, Item>(table: Readonly<Record<string, Row>>, make: (row: Row, name: string) => Item) =>
  Object.fromEntries(Object.entries(table).map(([name, row]) => [name, make(row, name)]));

// Skills

const skillRows = {
  orders: ['Orders', 1, 'circle'],
  complaints: ['Complaints', 0, 'circle'],
  billing: ['Billing', 4, 'circle'],
  internet: ['Internet', 10, 'circle'],
  phones: ['Telephony', 9, 'circle'],
  installation: ['Installation', 6, 'circle'],
  offers: ['Offers', 12, 'circle'],
  vip: ['Key customers', 3, 'triangle'],
  outages: ['Outages', 7, 'triangle'],
  cs: ['Čeština', 2, 'square'],
  en: ['English', 5, 'square'],
  de: ['Deutsch', 11, 'square'],
} as const satisfies Record<string, readonly [label: string, colorScheme: number, shape: SkillShape]>;
export type Skill = keyof typeof skillRows;

export const skills: readonly SkillInfo[] = Object.entries(skillRows).map(([id, [label, colorScheme, shape]]) => ({
  id: id as SkillId,
  label,
  colorScheme,
  shape,
  priority: id === 'vip' ? 'High' : 'Normal',
  disableManualAssign: false,
}));
export const skillSet = (names: readonly Skill[]) => new Set(names as readonly string[] as readonly SkillId[]);

// Teams

const teamRows = {
  care: 'Customer care',
  sales: 'Sales',
  support: 'Technical support',
  field: 'Field service',
  billing: 'Billing',
  office: 'Office',
};
export type Team = keyof typeof teamRows;

export const teams = mapTable(teamRows, (label) => ({
  id: chance.id<'TeamInfo'>(founded),
  label,
  displayMyTeamOnly: false,
})) as Readonly<Record<Team, TeamInfo>>;

// Workspaces and aux states

interface WorkspaceRow {
  readonly name: string;
  readonly icon: number;
  readonly skills: readonly Skill[];
}
const workspaceRows = {
  care: { name: 'Customer care', icon: 1, skills: ['orders', 'complaints', 'billing', 'vip', 'cs', 'en', 'de'] },
  sales: { name: 'Sales', icon: 10, skills: ['offers', 'orders', 'vip', 'cs', 'en', 'de'] },
  support: {
    name: 'Technical support',
    icon: 14,
    skills: ['internet', 'phones', 'outages', 'installation', 'cs', 'en'],
  },
} as const satisfies Record<string, WorkspaceRow>;
export type Workspace = keyof typeof workspaceRows;

export const workspaces = mapTable<WorkspaceRow, WorkspaceConfig>(workspaceRows, ({ name, icon, skills }) => ({
  id: chance.id(founded),
  name,
  skills: skillSet(skills),
  iconSetId: icon,
  active: true,
  outgoingCallSkill: skills[0] as string as SkillId,
  autoAnswer: false,
})) as Readonly<Record<Workspace, WorkspaceConfig>>;

interface AuxRow {
  readonly label: string;
  readonly icon: number;
  readonly limit?: number;
  readonly leaveLimit?: number;
  readonly callSkill?: Skill;
}
const auxRows = {
  break: { label: 'Break', icon: 2, limit: 45 * minute, leaveLimit: 15 * minute },
  lunch: { label: 'Lunch', icon: 3, limit: hour, leaveLimit: 45 * minute },
  meeting: { label: 'Meeting', icon: 4, leaveLimit: 2 * hour },
  training: { label: 'Training', icon: 5, leaveLimit: 4 * hour },
  desk: { label: 'Back office', icon: 6, callSkill: 'billing' },
  mail: { label: 'E-mails only', icon: 7 },
  road: { label: 'On the road', icon: 11, callSkill: 'installation' },
  home: { label: 'Home office', icon: 9, callSkill: 'orders' },
  doctor: { label: 'Doctor', icon: 13, leaveLimit: 3 * hour },
} as const satisfies Record<string, AuxRow>;
export type Aux = keyof typeof auxRows;

export const auxes = mapTable<AuxRow, UserAux>(auxRows, ({ label, icon, limit, leaveLimit, callSkill }) => ({
  id: chance.id(founded),
  label,
  iconSetId: icon,
  ...(limit && { limit }),
  hardLimit: false,
  ...(leaveLimit && { leaveLimit }),
  active: true,
  ...(callSkill && { outgoingCallSkill: callSkill as string as SkillId }),
})) as Readonly<Record<Aux, UserAux>>;

// Hashtags

const simple = { __tpe: 'SimpleHashTag' } as const;
const hashTagRows = {
  // hashtags for closing tasks
  solved: { scope: 'CloseTask', tpe: simple },
  'no-answer': { scope: 'CloseTask', tpe: simple },
  spam: { scope: 'CloseTask', tpe: simple },
  'call-again': {
    scope: 'CloseTask',
    tpe: simple,
    actions: [
      {
        name: 'Call again tomorrow',
        condition: { __tpe: 'HashTagSkillCondition', requireSkills: new Set() },
        requireHashTags: [],
        tpe: {
          __tpe: 'CreateFollowupTaskAction',
          taskLabel: 'Call again',
          dueAfter: day,
          taskDescription: 'Nobody could be reached.',
          attachments: [],
        },
      },
    ],
  },
  refunded: {
    scope: 'CloseTask',
    tpe: simple,
    actions: [
      {
        name: 'Only for billing',
        condition: { __tpe: 'HashTagSkillCondition', requireSkills: skillSet(['billing']) },
        requireHashTags: [],
        tpe: { __tpe: 'NoAction' },
      },
    ],
  },
  reason: {
    scope: 'CloseTask',
    tpe: {
      __tpe: 'ValueHashTag',
      valueType: { __tpe: 'StringValueType', options: ['price', 'quality', 'delivery', 'other'] },
    },
  },
  fax: { scope: 'CloseTask', tpe: simple, active: false },
  // hashtags for contacts and their notes
  vip: { scope: 'Contact', tpe: simple },
  newsletter: { scope: 'Contact', tpe: simple },
  'slow-payer': { scope: 'Contact', tpe: simple },
  customer: {
    scope: 'Contact',
    tpe: { __tpe: 'ValueHashTag', valueType: { __tpe: 'IntValueType' }, contactUnique: 'GloballyUnique' },
  },
  contract: {
    scope: 'Contact',
    tpe: { __tpe: 'ValueHashTag', valueType: { __tpe: 'StringValueType', options: ['Basic', 'Business', 'Premium'] } },
  },
  crm: {
    scope: 'Contact',
    tpe: {
      __tpe: 'ValueHashTag',
      valueType: {
        __tpe: 'LinkValueType',
        origin: 'https://crm.example.com',
        path: '/customers',
        linkTarget: 'ExternalBrowser',
      },
    },
  },
  // hashtags for tasks and e-mails
  urgent: { scope: 'Task', tpe: simple },
  waiting: { scope: 'Task', tpe: simple },
  product: {
    scope: 'Task',
    tpe: { __tpe: 'SkillHashTag', options: new Map(skills.slice(3, 6).map((skill, index) => [index + 1, skill])) },
  },
  invoice: { scope: 'Email', tpe: simple },
} as const satisfies Record<string, Pick<HashTagConfig, 'scope' | 'tpe'> & Partial<HashTagConfig>>;
type HashTagName = keyof typeof hashTagRows;

export const hashTags = mapTable<Pick<HashTagConfig, 'scope' | 'tpe'> & Partial<HashTagConfig>, HashTagConfig>(
  hashTagRows,
  (row, hashTag) => ({ id: chance.id<'HashTag'>(founded), hashTag, actions: [], active: true, ...row }),
) as Readonly<Record<HashTagName, HashTagConfig>>;

/** Creates a hashtag for a task, contact or note. Some hashtags have a value, such as the type of a contract. */
export const tag = (name: HashTagName, value?: number | string): HashTag => {
  const hashTagId: HashTagId = hashTags[name].id;
  if (value === undefined) return { __tpe: 'SimpleHashTag', hashTagId };
  return {
    __tpe: 'ValueHashTag',
    hashTagId,
    value: typeof value === 'number' ? { __tpe: 'IntValue', int: value } : { __tpe: 'StringValue', string: value },
  };
};
