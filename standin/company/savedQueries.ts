import type { UserId } from '../../src/messages/shared/Ids';
import { emptyHashTagQuery, emptySkillQuery, type TaskQuery } from '../../src/messages/task/TaskQuery';
import type { Chance } from './chance';
import type { SavedQuery } from './company';
import { founded, skillSet } from './configuration';

const openTasksQuery: TaskQuery = {
  seq: 0,
  createdBy: new Set(),
  taskQueryTypes: new Set(),
  completed: 'Others',
  subscribed: 'All',
  subscribedBy: new Set(),
  hashTagQuery: emptyHashTagQuery,
  skillQuery: emptySkillQuery,
};

/** The saved task queries of a user. */
export const makeSampleQueries = (chance: Chance, userId: UserId): readonly SavedQuery[] => {
  const queries: readonly (readonly [label: string, query: TaskQuery])[] = [
    ['Mine, also overdue', { ...openTasksQuery, assignedTo: new Set([userId]) }],
    ['Nobody has it yet', { ...openTasksQuery, assignedTo: new Set() }],
    ['Missed calls', { ...openTasksQuery, taskQueryTypes: new Set(['MissedCallTask']) }],
    ['E-mails and chats', { ...openTasksQuery, taskQueryTypes: new Set(['EmailTask', 'ChatTask']) }],
    ['Complaints', { ...openTasksQuery, skillQuery: { ...emptySkillQuery, must: skillSet(['complaints']) } }],
    ['Followed by me', { ...openTasksQuery, subscribed: 'Only' }],
    ['Closed this week', { ...openTasksQuery, completed: 'Only', from: { R: 'LastWeek' } }],
  ];
  return queries.map(([label, query]) => ({ queryId: chance.id(founded), label, query, default: false }));
};
