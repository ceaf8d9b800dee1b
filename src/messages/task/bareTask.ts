import type { ClientUserTask } from './ClientUserTask';

/** What every task has, even if there is nothing to say. */
export const bareTask = {
  owner: { __tpe: 'Anonymous' },
  assignee: { __tpe: 'UnAssigned' },
  files: [],
  linked: new Set(),
  subscribed: new Set(),
  lastComment: 0,
  lastLog: 0,
  hashTags: [],
  workflow: new Map(),
} as const satisfies Partial<ClientUserTask>;
