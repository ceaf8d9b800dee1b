import { HashMap } from '../../effect';
import type { UserAux } from '../../messages/config/UserAux';
import type { SkillId, UserAuxId, UserId, WorkspaceId } from '../../messages/shared/Ids';
import type { UserIn } from '../../messages/user/UserIn';
import type { WorkspaceConfig } from '../../messages/workspace/WorkspaceConfig';
import type { UserStateInfo } from './UserStateInfo';

/** The current state of a user, and the time that the user has spent in each aux state and workspace. */
export interface UserState {
  /** Absent if the service did not report it. */
  readonly current?: UserIn;
  /** Milliseconds spent in each aux state and workspace until `lastChange`. */
  readonly usage: ReadonlyMap<UserAuxId | WorkspaceId, number>;
  /** When the app last received the user's state, in server time. */
  readonly lastChange: number;
}

/** The states of all users, and the company's aux states and workspaces. All timestamps are in server time. */
export interface UserStateData {
  readonly users: HashMap.HashMap<UserId, UserState>;
  /**
   * Whether the server has sent the states of all users, or the app no longer waits for them. Until then, an empty
   * `users` only means "not known yet".
   */
  readonly hasAllStates: boolean;
  /**
   * The entries for lists of users, computed from the other fields. They are stored, so that a change to one user keeps
   * the entries of all other users identical and React does not render them again.
   */
  readonly stateInfos: HashMap.HashMap<UserId, UserStateInfo>;
  readonly overriddenSkills: ReadonlyMap<UserId, ReadonlySet<SkillId>>;
  readonly marked: ReadonlySet<UserId>;
  readonly auxes: ReadonlyMap<UserAuxId, UserAux>;
  readonly workspaces: ReadonlyMap<WorkspaceId, WorkspaceConfig>;
  readonly defaultWorkspace?: WorkspaceId;
  /** The current time, for computing durations. Updated every minute and with each pushed state. */
  readonly now: number;
}
export const emptyUserStateData: UserStateData = {
  users: HashMap.empty(),
  hasAllStates: false,
  stateInfos: HashMap.empty(),
  overriddenSkills: new Map(),
  marked: new Set(),
  auxes: new Map(),
  workspaces: new Map(),
  now: 0,
};
