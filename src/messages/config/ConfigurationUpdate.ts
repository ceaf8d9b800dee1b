import {
  array,
  boolean,
  duration,
  map,
  optional,
  record,
  set,
  type Type,
  taggedUnion,
  withDefault,
} from '../../core/Codec';
import { WorkspaceId } from '../shared/Ids';
import { RegionCode } from '../shared/RegionCode';
import { WorkspaceConfig } from '../workspace/WorkspaceConfig';
import { HashTagConfig } from './HashTagConfig';
import { SkillInfo } from './SkillInfo';
import { UserAux } from './UserAux';

const TaskAccess = record('TaskAccess', {
  hideCallRecordings: boolean,
  /** How long call recordings are kept. */
  recordingTTL: optional(duration),
});

/** Pushed when the app connects, and when the configuration changes. Each message replaces one part completely. */
export const ConfigurationUpdate = taggedUnion('ConfigurationUpdate', {
  TaskAccessUpdate: { taskAccess: optional(TaskAccess) },
  RegionUpdate: { region: RegionCode },
  SkillConfigUpdate: { skillList: withDefault(array(SkillInfo), []) },
  AuxConfigUpdate: {
    auxList: withDefault(array(UserAux), []),
    defaultWorkspace: WorkspaceId,
    workspaces: withDefault(map(WorkspaceId, WorkspaceConfig), new Map()),
  },
  HashTagConfigUpdate: { hashTags: set(HashTagConfig) },
});
export type ConfigurationUpdate = Type<typeof ConfigurationUpdate>;
