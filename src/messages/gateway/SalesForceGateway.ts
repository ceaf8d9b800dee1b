import {
  array,
  boolean,
  enumeration,
  instant,
  int64,
  optional,
  record,
  set,
  type Type,
  taggedUnion,
  text,
  withDefault,
} from '../../core/Codec';
import { GatewayId, HashTagId, SFFieldId, SkillId, TeamId, UserId } from '../shared/Ids';

/** Which system's data takes precedence if the two differ. */
const SyncMaster = enumeration('SyncMaster', 'SalesForce', 'Quelvan', 'Both');

const mapping = withDefault(
  array(
    record('SFMappingData', {
      sfFieldId: SFFieldId,
      hashTagId: optional(HashTagId),
      dataMaster: SyncMaster,
    }),
  ),
  [],
);
const SFSyncAddressBook = record('SFSyncAddressBook', {
  hashTagId: HashTagId,
  contactFieldMapping: mapping,
  accountFieldMapping: mapping,
  leadFieldMapping: mapping,
  accountMaster: SyncMaster,
  contactMaster: SyncMaster,
});

/** Selects tasks whose owner or assignee is one of these users or belongs to one of these teams. */
const UserRule = record('UserRule', { teams: set(TeamId), users: set(UserId) });
/** Selects tasks to copy to the CRM. */
const SFTaskRule = record('SFTaskRule', {
  skills: set(SkillId),
  owner: UserRule,
  assignee: UserRule,
  contact: optional(record('ContactRule', { skills: set(SkillId) })),
});
const SFTaskSyncRules = record('SFTaskSyncRules', { rules: withDefault(array(SFTaskRule), []) });

const SFFullSyncResult = record('SFFullSyncResult', { from: instant, to: instant, done: int64 });
const SFFullSyncStatus = record('SFFullSyncStatus', {
  progress: optional(
    taggedUnion('SyncState', {
      InProgress: { since: instant, sfObjectType: optional(text), done: int64 },
      Failed: { at: instant, sfObjectType: optional(text), rsn: text, done: int64 },
    }),
  ),
  lastFromSf: optional(SFFullSyncResult),
  lastToSf: optional(SFFullSyncResult),
});

/** The configuration for synchronising contacts and tasks with the company's CRM. */
export const SalesForceGateway = record('SalesForceGateway', {
  gwId: GatewayId,
  label: text,
  syncAddressBook: SFSyncAddressBook,
  pushCalls: optional(SFTaskSyncRules),
  fullSync: optional(SFFullSyncStatus),
  instanceUri: text,
  teams: set(TeamId),
  createContactsManually: boolean,
  createCasesManually: boolean,
});
export type SalesForceGateway = Type<typeof SalesForceGateway>;
