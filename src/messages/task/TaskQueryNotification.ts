import { boolean, type Type, taggedUnion, text, withDefault } from '../../core/Codec';
import { SavedQueryId } from '../shared/Ids';
import { TaskQuery } from './TaskQuery';

/** Pushed when the app connects, and when the user's saved queries change. */
export const TaskQueryNotification = taggedUnion('TaskQueryNotification', {
  SavedTaskQuery: { queryId: SavedQueryId, label: text, query: TaskQuery, default: withDefault(boolean, false) },
  TaskQueryDeleted: { queryId: SavedQueryId },
  /** All saved queries have been pushed. */
  AllSent: {},
  SavingQuery: { label: text, query: TaskQuery, default: boolean },
});
export type TaskQueryNotification = Type<typeof TaskQueryNotification>;
