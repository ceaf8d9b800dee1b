import type { HashTag } from '../shared/HashTag';
import type { TaskResultType } from './TaskResultType';

/** Returns the hashtags a task was closed with. If there are none, returns undefined or, for a chat, an empty set. */
export const hashTags = (result: TaskResultType): ReadonlySet<HashTag> | undefined => {
  switch (result.__tpe) {
    case 'Completed':
      return result.hashTag.size > 0 ? result.hashTag : undefined;
    case 'CallTaskCompleted':
      return result.closedManually && hashTags(result.closedManually);
    case 'ChatCompleted':
      return result.hashTags;
    default:
      return undefined;
  }
};
