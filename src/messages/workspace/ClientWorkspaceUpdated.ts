import {
  boolean,
  enumeration,
  instant,
  map,
  optional,
  record,
  set,
  type Type,
  taggedUnion,
  text,
} from '../../core/Codec';
import { SkillHashTag } from '../shared/HashTag';
import { AvatarId, CustomerConfigId, UserId, UserName, WorkspaceId } from '../shared/Ids';

export const UserProfile = record('UserProfile', {
  firstName: text,
  lastName: text,
  avatar: optional(AvatarId),
});
export type UserProfile = Type<typeof UserProfile>;

/** A member of a workspace. */
export const WorkspaceUser = record('WorkspaceUser', {
  userId: UserId,
  ccId: CustomerConfigId,
  userName: UserName,
  profile: UserProfile,
  role: enumeration('WorkspaceUserRole', 'Admin', 'Moderator', 'Member'),
  state: record('UserState', {
    active: boolean,
    /** When the user was paused. */
    paused: optional(instant),
  }),
  skills: set(SkillHashTag),
});
export type WorkspaceUser = Type<typeof WorkspaceUser>;

/** Pushed when the members of a workspace change. */
export const ClientWorkspaceUpdated = taggedUnion('ClientWorkspaceUpdated', {
  MembersAdded: { members: map(UserId, WorkspaceUser), workspaceId: WorkspaceId },
  MemberProfileUpdated: { userId: UserId, profile: UserProfile, workspaceId: WorkspaceId },
  MemberSkillsUpdated: { userId: UserId, profile: UserProfile, skills: set(SkillHashTag), workspaceId: WorkspaceId },
  MemberUpdated: { userId: UserId, member: WorkspaceUser, workspaceId: WorkspaceId },
  MemberRemoved: { userId: UserId, profile: UserProfile, workspaceId: WorkspaceId },
});
export type ClientWorkspaceUpdated = Type<typeof ClientWorkspaceUpdated>;
