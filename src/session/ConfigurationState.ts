import type { HashTagConfig } from '../messages/config/HashTagConfig';
import type { SkillInfo } from '../messages/config/SkillInfo';
import type { HashTagId, SkillId } from '../messages/shared/Ids';
import type { RegionCode } from '../messages/shared/RegionCode';

/** The company's configuration, as last pushed by the server. */
export interface ConfigurationState {
  readonly skills: ReadonlyMap<SkillId, SkillInfo>;
  readonly region?: RegionCode;
  readonly hashTags: ReadonlyMap<HashTagId, HashTagConfig>;
}
export const initialConfigurationState: ConfigurationState = { skills: new Map(), hashTags: new Map() };
