import { compareTimes } from '../../test/bench';
import { array } from '../core/Codec';
import { pagedResult } from '../core/PagedQuery';
import { ClientUserTask } from './task/ClientUserTask';
import { UserInfo } from './user/UserInfo';
import { UserStateUpdate } from './user/UserStateUpdate';

const idOf = (i: number) => `${String(i).padStart(8, '0')}-0b0a-11f1-8000-0123456789ab`;
const many = <A>(make: (i: number) => A) => Array.from({ length: 1000 }, (_, i) => make(i));

const tasks = JSON.stringify({
  result: many((i) => ({
    id: idOf(i),
    label: `Where is my order ${i}?`,
    owner: { abId: idOf(1), contactId: idOf(i), __tpe: 'ContactRequestOwner' },
    assignee: { userId: idOf(i % 40), __tpe: 'Assigned' },
    assignableTo: { skill: ['sales', 'orders'], __tpe: 'Skills' },
    due: { due: String(1_766_620_800_000 + i * 60_000) },
    message: { content: 'It should have come on Monday.', isPrivate: false },
    files: [],
    tpe: {
      firstMessageId: idOf(i),
      lastMessageId: idOf(i + 1),
      lastIsOutgoing: false,
      __tpe: 'EmailCommunicationTask',
    },
    linked: [],
    subscribed: [idOf(i % 40), idOf(i % 7)],
    lastComment: i,
    lastLog: i,
    hashTags: [{ hashTagId: idOf(i % 9), __tpe: 'SimpleHashTag' }],
    workspaceId: idOf(3),
    workflow: {},
  })),
  next: 'AQIDBA==',
});
const perUser = <A>(make: (i: number) => A) => Object.fromEntries(many((i) => [idOf(i), make(i)]));
const states = JSON.stringify({
  userState: perUser((i) => ({ workspaceId: idOf(i % 3), since: '1766620800000', __tpe: 'Workspace' })),
  paused: {},
  overridden: {},
  auxUsages: perUser(() => ({ [idOf(1)]: 600_000, [idOf(2)]: 1_200_000 })),
  workspaceUsages: perUser(() => ({ [idOf(3)]: 7_200_000 })),
  __tpe: 'ActiveUsers',
});

const users = JSON.stringify(
  many((i) => ({
    id: idOf(i),
    userName: `ann.baker${i}@example.com`,
    firstName: 'Ann',
    lastName: `Baker ${i}`,
    lang: 'cs',
    memberOf: [idOf(1), idOf(i % 7)],
    skills: ['sales', 'orders', 'returns'],
    avatar: idOf(i),
    roles: ['User', 'QuelvanUser'],
    permissions: ['Communication', 'Team', 'Dashboard'],
    recordCalls: false,
    ringTones: { ringTone: 1, messageTone: 2, notification: 3 },
    calls: { callWaiting: true, mobileGSM: { destination: '+420777123456', active: false } },
    position: 'Agent',
    featurePermissions: {},
    workspaces: [1, 2, 3].map((workspace) => ({ ccId: idOf(0), workspaceId: idOf(workspace) })),
    querySettings: { defaultQuery: 'AssignedToMe', useWorkspaceSkills: false },
    statistics: true,
  })),
);

const TaskPage = pagedResult(ClientUserTask);
const Users = array(UserInfo);
const [parsedTasks, parsedUsers, parsedStates] = [tasks, users, states].map((json) => JSON.parse(json));
compareTimes(
  'Decoding a page of 1,000 tasks, compared to JSON.parse',
  () => TaskPage.read(parsedTasks),
  () => JSON.parse(tasks),
);
compareTimes(
  'Decoding 1,000 users, compared to JSON.parse',
  () => Users.read(parsedUsers),
  () => JSON.parse(users),
);
compareTimes(
  'Decoding a push message with 1,000 user states, compared to JSON.parse',
  () => UserStateUpdate.read(parsedStates),
  () => JSON.parse(states),
);
