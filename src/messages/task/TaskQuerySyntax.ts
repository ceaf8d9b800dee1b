import { emptyHashTagQuery, emptySkillQuery, type TaskQuery } from './TaskQuery';

/** The app's own queries are this one with a few fields replaced. */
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
