import { HashMap } from '../../effect';
import type { UserAux } from '../../messages/config/UserAux';
import type { SkillId, UserAuxId, UserId, WorkspaceId } from '../../messages/shared/Ids';
import type { UserIn } from '../../messages/user/UserIn';
import type { WorkspaceConfig } from '../../messages/workspace/WorkspaceConfig';
import type { UserStateInfo } from './UserStateInfo';

export interface UserState {
  /** Absent when the service did not say. */
  readonly current?: UserIn;
  /** The time spent in each aux state and workspace until `lastChange`. */
  readonly usage: ReadonlyMap<UserAuxId | WorkspaceId, number>;
  /** When the app last heard where the user is. Like all times here, it is the server's. */
  readonly lastChange: number;
}

/** Where all users are, and what the company calls those places. */
export interface UserStateData {
  readonly users: HashMap.HashMap<UserId, UserState>;
  /** The service has told of all users. It may be that nobody is anywhere. */
  readonly isTold: boolean;
  /** What follows from the rest for lists of users, kept so that one change leaves all others as they are. */
  readonly infos: HashMap.HashMap<UserId, UserStateInfo>;
  readonly overriddenSkills: ReadonlyMap<UserId, ReadonlySet<SkillId>>;
  readonly marked: ReadonlySet<UserId>;
  readonly auxes: ReadonlyMap<UserAuxId, UserAux>;
  readonly workspaces: ReadonlyMap<WorkspaceId, WorkspaceConfig>;
  readonly defaultWorkspace?: WorkspaceId;
  /** Until when the present stays are counted. */
  readonly now: number;
}
export const emptyUserStateData: UserStateData = {
  users: HashMap.empty(),
  isTold: false,
  infos: HashMap.empty(),
  overriddenSkills: new Map(),
  marked: new Set(),
  auxes: new Map(),
  workspaces: new Map(),
  now: 0,
};
