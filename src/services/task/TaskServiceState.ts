import type { HashTagConfig } from '../../messages/config/HashTagConfig';
import type { SkillInfo } from '../../messages/config/SkillInfo';
import type { UserAux } from '../../messages/config/UserAux';
import type { Contact } from '../../messages/contact/Contact';
import type {
  ContactId,
  CxId,
  FileId,
  HashTagId,
  SavedQueryId,
  SkillId,
  TaskId,
  TeamId,
  UserAuxId,
  UserId,
  WorkspaceId,
} from '../../messages/shared/Ids';
import type { RegionCode } from '../../messages/shared/RegionCode';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { TaskQuery } from '../../messages/task/TaskQuery';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import type { TeamInfo } from '../../messages/user/TeamInfo';
import type { UserIn } from '../../messages/user/UserIn';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { WorkspaceConfig } from '../../messages/workspace/WorkspaceConfig';

interface TaskServiceData {
  readonly tasks: ReadonlyMap<TaskId, ClientUserTask>;
  readonly created: ReadonlyMap<TaskId, ClientUserTask>;
  readonly selected: ReadonlySet<TaskId>;
  readonly revision: number;
}

interface TaskServiceLabels {
  readonly me: string;
  readonly noContact: string;
  readonly named: (kind: string, name: string) => string;
}

interface Configurations {
  readonly skills: ReadonlyMap<SkillId, SkillInfo>;
  readonly hashTags: ReadonlyMap<HashTagId, HashTagConfig>;
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly region?: RegionCode;
  readonly connectionId?: CxId;
  /** The signed-in user. */
  readonly user?: UserInfo;
  readonly teams: ReadonlyMap<TeamId, TeamInfo>;
  readonly workspaces: ReadonlyMap<WorkspaceId, WorkspaceConfig>;
  readonly defaultWorkspace?: WorkspaceId;
  readonly auxes: ReadonlyMap<UserAuxId, UserAux>;
  readonly userStates: ReadonlyMap<UserId, UserIn>;
  readonly labels: TaskServiceLabels;
}

export type TaskPaneTab = 'List' | 'Calendar';

interface TaskList {
  readonly tasks: readonly ClientUserTask[];
  /** The tasks grouped by day. */
  readonly days: readonly (readonly [number, readonly ClientUserTask[]])[];
  readonly assigning: boolean;
  readonly automaticAssign?: never;
}

interface QueryState {
  readonly query: TaskQuery;
  readonly saved: { readonly queries: ReadonlyMap<SavedQueryId, TaskQuery>; readonly received: boolean };
  readonly counts: ReadonlyMap<SavedQueryId, number>;
  readonly isDefault: boolean;
  readonly selected?: SavedQueryId;
  readonly display: {
    readonly skills: ReadonlySet<SkillId>;
    readonly users: ReadonlySet<UserId>;
    readonly defaultQuery: UserInfo['querySettings']['defaultQuery'];
  };
  readonly searchOpen: boolean;
  readonly searchText?: string;
}

interface TaskPaneState {
  /** The customers of the listed tasks. A customer is undefined until it has been loaded. */
  readonly contacts: ReadonlyMap<ContactId, Contact | undefined>;
  readonly content: TaskList;
  readonly query: QueryState;
  readonly created: number;
}

interface TaskServiceState {
  readonly data: TaskServiceData;
  readonly pane: TaskPaneState;
  readonly configurations: Configurations;
  readonly play: { readonly recording?: FileId };
}

export const initialTaskServiceState = (created: number): TaskServiceState => ({
  data: { tasks: new Map(), created: new Map(), selected: new Set(), revision: 0 },
  pane: {
    contacts: new Map(),
    content: { tasks: [], days: [], assigning: false },
    query: {
      query: TaskQuerySyntax.empty,
      saved: { queries: new Map(), received: false },
      counts: new Map(),
      isDefault: true,
      display: { skills: new Set(), users: new Set(), defaultQuery: 'AssignedToMe' },
      searchOpen: false,
    },
    created,
  },
  configurations: {
    skills: new Map(),
    hashTags: new Map(),
    users: new Map(),
    teams: new Map(),
    workspaces: new Map(),
    auxes: new Map(),
    userStates: new Map(),
    labels: { me: '', noContact: '', named: (_, name) => name },
  },
  play: {},
});
