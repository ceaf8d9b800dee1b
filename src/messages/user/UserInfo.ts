import {
  boolean,
  duration,
  enumeration,
  instant,
  int32,
  map,
  optional,
  record,
  set,
  type Type,
  text,
  withDefault,
} from '../../core/Codec';
import { AvatarId, E164, SkillId, TeamId, UserId, UserName } from '../shared/Ids';
import { Language } from '../shared/Language';
import { Permissions } from '../shared/Permissions';
import { WorkspaceCoordinates } from '../workspace/WorkspaceCoordinates';

export const QuelvanRole = enumeration(
  'QuelvanRole',
  'User',
  'TeamLeader',
  'Administrator',
  'BillingUser',
  'BillingAdministrator',
  'Api',
  'QuelvanUser',
  'QuelvanAdmin',
  'SystemAdmin',
);
export type QuelvanRole = Type<typeof QuelvanRole>;

export const QuelvanPermission = enumeration(
  'QuelvanPermission',
  'Communication',
  'Team',
  'Dashboard',
  'Stats',
  'Settings',
  'Workspace',
);
export type QuelvanPermission = Type<typeof QuelvanPermission>;

const AppFeature = enumeration(
  'AppFeature',
  'WorkflowConfig',
  'TemplateConfig',
  'StatisticsSourceConfig',
  'UserConfig',
);

/** The sounds that the user has chosen, each identified by a number. */
const RingTones = record('RingTones', {
  ringTone: optional(int32),
  messageTone: optional(int32),
  notification: optional(int32),
});

export const UserCallSetting = record('UserCallSetting', {
  forward: optional(
    record('UserForwardCall', { delay: optional(duration), onlyWhenOffline: boolean, destination: E164 }),
  ),
  callWaiting: withDefault(boolean, true),
  /** The user's mobile number. If `active`, the Android app calls phone numbers with the phone's own dialler. */
  mobileGSM: optional(record('UserMobileGSM', { destination: E164, active: boolean })),
});
export type UserCallSetting = Type<typeof UserCallSetting>;

const QuerySettings = record('QuerySettings', {
  defaultQuery: enumeration('DefaultQuery', 'AssignedToMe', 'UnassignedMissedCalls'),
  useWorkspaceSkills: boolean,
});

/** The profile of a user. Changing it requires sending the whole record. */
export const UserInfo = record('UserInfo', {
  id: UserId,
  userName: UserName,
  firstName: text,
  lastName: text,
  lang: optional(Language),
  memberOf: set(TeamId),
  /** When the user was deactivated. Absent if the user is active. */
  deactivated: optional(instant),
  skills: set(SkillId),
  avatar: optional(AvatarId),
  roles: set(QuelvanRole),
  permissions: set(QuelvanPermission),
  recordCalls: withDefault(boolean, false),
  ringTones: withDefault(RingTones, { ringTone: 0, messageTone: 0, notification: 0 }),
  calls: withDefault(UserCallSetting, { callWaiting: true }),
  position: optional(text),
  featurePermissions: withDefault(map(AppFeature, Permissions), new Map()),
  workspaces: withDefault(set(WorkspaceCoordinates), new Set()),
  querySettings: withDefault(QuerySettings, { defaultQuery: 'AssignedToMe', useWorkspaceSkills: false }),
  statistics: withDefault(boolean, true),
});
export type UserInfo = Type<typeof UserInfo>;
