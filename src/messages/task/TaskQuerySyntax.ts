import { emptyHashTagQuery, emptySkillQuery, type TaskQuery } from './TaskQuery';

/** A query for all tasks. The app derives its other queries from this one. */
export const empty: TaskQuery = {
  seq: 0,
  createdBy: new Set(),
  taskQueryTypes: new Set(),
  completed: 'All',
  subscribed: 'All',
  subscribedBy: new Set(),
  hashTagQuery: emptyHashTagQuery,
  skillQuery: emptySkillQuery,
};
