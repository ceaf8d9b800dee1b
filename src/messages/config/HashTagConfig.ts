import {
  array,
  boolean,
  duration,
  enumeration,
  int32,
  int32Key,
  localTime,
  map,
  optional,
  record,
  set,
  type Type,
  taggedUnion,
  text,
  withDefault,
} from '../../core/Codec';
import { AssignableTo } from '../shared/AssignableTo';
import { ClientFileContent } from '../shared/ClientMessageContent';
import { HashTag } from '../shared/HashTag';
import { GatewayId, HashTagId, MailAccountName, SFFieldId, SkillId } from '../shared/Ids';
import { Language } from '../shared/Language';
import { SkillInfo } from './SkillInfo';

const HashTagValueType = taggedUnion('HashTagValueType', {
  IntValueType: { default: optional(int32) },
  StringValueType: { default: optional(text), options: withDefault(array(text), []) },
  LinkValueType: {
    origin: text,
    path: text,
    linkTarget: enumeration('LinkTarget', 'Quelvan', 'QuelvanNewTab', 'ExternalBrowser'),
  },
});

const HashTagType = taggedUnion('HashTagType', {
  SimpleHashTag: {},
  SkillHashTag: { options: map(int32Key, SkillInfo) },
  ValueHashTag: {
    valueType: HashTagValueType,
    contactUnique: optional(enumeration('UniquenessType', 'GloballyUnique', 'PerHashTagUnique')),
  },
});

const HashTagRequirement = taggedUnion('HashTagRequirement', {
  Require: { hashTagId: HashTagId },
  Optional: { hashTagId: HashTagId },
});

const HashTagActionType = taggedUnion('HashTagActionType', {
  CreateFollowupEmail: { gw: GatewayId, from: MailAccountName, body: text, subject: text, locale: Language },
  ModifyTaskDue: { add: duration, nextExactTime: optional(localTime) },
  NoAction: {},
  CreateSFCase: { label: text, sfGwId: GatewayId, fieldMapping: map(HashTagId, SFFieldId) },
  CloseTask: { hashTags: set(HashTag) },
  CreateFollowupTaskAction: {
    taskLabel: text,
    assignableTo: optional(AssignableTo),
    dueAfter: duration,
    taskDescription: optional(text),
    attachments: withDefault(array(ClientFileContent), []),
  },
});

export const HashTagCondition = taggedUnion('HashTagCondition', {
  /** The task must be assignable to all of these skills. */
  HashTagSkillCondition: { requireSkills: set(SkillId) },
});
export type HashTagCondition = Type<typeof HashTagCondition>;

/** What the service does when the hashtag is added to a task, contact or e-mail. */
export const HashTagAction = record('HashTagAction', {
  name: text,
  description: optional(text),
  condition: HashTagCondition,
  requireHashTags: withDefault(array(HashTagRequirement), []),
  tpe: HashTagActionType,
});
export type HashTagAction = Type<typeof HashTagAction>;

/** The company's definition of a hashtag. Tasks and contacts contain a `HashTag` that refers to it by id. */
export const HashTagConfig = record('HashTagConfig', {
  id: HashTagId,
  /** The text of the hashtag without "#". */
  hashTag: text,
  actions: withDefault(array(HashTagAction), []),
  tpe: HashTagType,
  scope: enumeration('HashtagScope', 'CloseTask', 'Contact', 'Task', 'Email'),
  active: withDefault(boolean, true),
});
export type HashTagConfig = Type<typeof HashTagConfig>;
