import { optional, record, set, type Type } from '../../core/Codec';
import { ClientTextContent } from '../shared/ClientMessageContent';
import { HashTag } from '../shared/HashTag';

/** What a user enters when completing a task. */
export const TaskResult = record('TaskResult', { message: optional(ClientTextContent), hashTags: set(HashTag) });
export type TaskResult = Type<typeof TaskResult>;
