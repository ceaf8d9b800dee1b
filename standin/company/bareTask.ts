import type { Contact } from '../../src/messages/contact/Contact';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';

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

/** What every contact has. */
export const bareContact = {
  phoneNumbers: [],
  emails: [],
  relation: new Set(),
  version: 1n,
  skills: new Set(),
  hashTags: new Map(),
  merged: new Set(),
  messenger: new Map(),
  businessChat: new Map(),
  azureBotServices: new Map(),
} as const satisfies Partial<Contact>;
