import type { ClientUserTask } from './ClientUserTask';

/** Initial values for most of the required fields of a new task. */
export const taskDefaults = {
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
