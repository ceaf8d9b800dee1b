import { boolean, int32, int64, optional, record, set, type Type, taggedUnion, tuple } from '../../core/Codec';
import { id, idCodecOf } from '../../core/Id';
import { ClientMessageContent } from '../shared/ClientMessageContent';
import { AddressBookId, ContactId, TaskId } from '../shared/Ids';
import { TaskRequestOwner } from '../shared/TaskRequestOwner';
import { ClientUserTask } from './ClientUserTask';
import { CommunicationNotification } from './CommunicationNotification';

export const CommentId = idCodecOf('Comment');
export type CommentId = Type<typeof CommentId>;

export const AppendComment = record('AppendComment', {
  id: TaskId,
  by: TaskRequestOwner,
  contentId: CommentId,
  content: ClientMessageContent,
  localId: id,
});
export type AppendComment = Type<typeof AppendComment>;

export const Subscribe = record('Subscribe', { id: TaskId, by: TaskRequestOwner, subscribed: boolean });
export type Subscribe = Type<typeof Subscribe>;

const contacts = set(tuple(AddressBookId, ContactId));
/** The `seq` of the monitored `TaskQuery` whose results have changed. */
const query = optional(int32);

/** Pushed when a task that the app monitors has changed. */
export const ClientTaskNotification = taggedUnion('ClientTaskNotification', {
  RemoveFromContact: { taskId: TaskId, contact: contacts },
  RemoveFromQuery: { taskId: TaskId, query, play: query, removedTask: ClientUserTask },
  TaskCommunicationUpdated: { taskId: TaskId, by: TaskRequestOwner, update: CommunicationNotification },
  TaskCommented: { comment: AppendComment, commentIdx: int64 },
  UpdateTask: {
    taskId: TaskId,
    updateContact: contacts,
    updateQuery: query,
    task: ClientUserTask,
    updatePlay: query,
  },
  TaskSubscribed: { subscribe: Subscribe },
});
export type ClientTaskNotification = Type<typeof ClientTaskNotification>;
