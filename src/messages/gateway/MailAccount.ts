import {
  array,
  base64,
  boolean,
  type Codec,
  duration,
  int32,
  lazy,
  map,
  optional,
  record,
  set,
  type Type,
  taggedUnion,
  text,
  tuple,
  withDefault,
} from '../../core/Codec';
import { idCodecOf, nameCodecOf } from '../../core/Id';
import { FileId, SkillId, UserId, WorkspaceId } from '../shared/Ids';
import { redacted } from '../shared/redacted';

const MailTemplateId = idCodecOf('MailTemplate');
const attachment = withDefault(array(FileId), []);

const MailTemplate = record('MailTemplate', {
  templateId: MailTemplateId,
  markdown: text,
  attachment,
  label: text,
  users: withDefault(set(UserId), new Set()),
});

const MailSignature = record('MailSignature', {
  markdown: text,
  html: optional(text),
  plaintext: optional(text),
  attachment,
});

const AdvancedMailRouting = taggedUnion('AdvancedMailRouting', {
  ConditionBasedRouting: {
    scope: taggedUnion('MailRoutingScope', { From: {}, Subject: {}, Body: {}, All: {} }),
    condition: taggedUnion('MailRoutingCondition', { RegexCondition: { regex: text } }),
    action: taggedUnion('MailRoutingAction', { SetSkill: { skillId: SkillId } }),
    note: text,
  },
});

/** A mailbox of the company. A gateway's `accounts` are keyed by the address that users send from. */
export const MailAccount = record('MailAccount', {
  email: nameCodecOf('Email'),
  userName: optional(text),
  label: optional(text),
  password: redacted(base64),
  skill: SkillId,
  dueAfter: duration,
  sendDueAfter: duration,
  signature: optional(MailSignature),
  autoReplies: withDefault(map(MailTemplateId, MailTemplate), new Map()),
  autoReply: optional(MailTemplateId),
  autoOffer: withDefault(boolean, true),
  autoAssign: withDefault(boolean, true),
  aliases: withDefault(array(lazy('MailAccount', (): Codec<MailAccount> => MailAccount)), []),
  /** If present, only users of this workspace may send from the account. */
  workspaceId: optional(WorkspaceId),
  advancedRouting: withDefault(array(AdvancedMailRouting), []),
  markOpenConversations: optional(set(SkillId)),
  outgoingCredentials: optional(tuple(text, redacted(base64))),
  emailNumbering: optional(record('NumberingConfiguration', { minimumNumberSize: int32, prefix: text })),
});
export interface MailAccount extends Type<typeof MailAccount> {}
