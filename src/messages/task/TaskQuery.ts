import {
  array,
  either,
  enumeration,
  instant,
  int32,
  optional,
  record,
  set,
  type Type,
  text,
  withDefault,
} from '../../core/Codec';
import { HashTag } from '../shared/HashTag';
import { ContactId, SkillId, UserId } from '../shared/Ids';

export const TaskQueryType = enumeration(
  'TaskQueryType',
  'CommonTask',
  'CallSessionTask',
  'MissedCallTask',
  'SMSTask',
  'EmailTask',
  'ChatTask',
  'WorkflowTask',
);
export type TaskQueryType = Type<typeof TaskQueryType>;

/** Filters tasks by a property: `Only` tasks with the property, `Others` without it, or `All`. */
export const SearchScope = enumeration('SearchScope', 'Only', 'Others', 'All');
export type SearchScope = Type<typeof SearchScope>;

export const DateSelection = enumeration('DateSelection', 'Today', 'LastWeek', 'LastMonth');
export type DateSelection = Type<typeof DateSelection>;

const hashTags = withDefault(array(HashTag), []);
export const HashTagQuery = record('HashTagQuery', { should: hashTags, must: hashTags, mustNot: hashTags });
export type HashTagQuery = Type<typeof HashTagQuery>;
export const emptyHashTagQuery: HashTagQuery = { should: [], must: [], mustNot: [] };

const skills = set(SkillId);
export const SkillQuery = record('SkillQuery', { should: skills, must: skills, mustNot: skills });
export type SkillQuery = Type<typeof SkillQuery>;
export const emptySkillQuery: SkillQuery = { should: new Set(), must: new Set(), mustNot: new Set() };

/** A filter for tasks, which the service evaluates. */
export const TaskQuery = record('TaskQuery', {
  /** The query's sequence number. Push messages repeat the number, so that changes for an old query are recognised. */
  seq: withDefault(int32, 0),
  assignedTo: optional(set(UserId)),
  createdBy: set(UserId),
  skills: optional(set(SkillId)),
  customer: optional(set(ContactId)),
  taskQueryTypes: set(TaskQueryType),
  completed: SearchScope,
  subscribed: SearchScope,
  subscribedBy: withDefault(set(UserId), new Set()),
  from: optional(either(instant, DateSelection)),
  fullText: optional(text),
  to: optional(instant),
  recordsPerDay: optional(int32),
  hashTagQuery: withDefault(HashTagQuery, emptyHashTagQuery),
  skillQuery: withDefault(SkillQuery, emptySkillQuery),
});
export type TaskQuery = Type<typeof TaskQuery>;
