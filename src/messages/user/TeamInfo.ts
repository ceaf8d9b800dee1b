import {
  boolean,
  duration,
  instant,
  optional,
  record,
  type Type,
  taggedUnion,
  text,
  withDefault,
} from '../../core/Codec';
import { SkillId, TeamId } from '../shared/Ids';

const TeamVoiceApplication = taggedUnion('TeamVoiceApplication', {
  Default: { skillId: SkillId },
  Customized: { skillId: SkillId },
  DeviceSimRing: { skillId: SkillId },
});

const TeamCalls = record('TeamCalls', {
  voiceApp: TeamVoiceApplication,
  transferNotAnsweredAfter: optional(duration),
  /** Sent in parts, unlike all other phone numbers. */
  teamNumber: optional(record('E164Number', { cc: text, area: text, number: text })),
});

export const TeamInfo = record('TeamInfo', {
  id: TeamId,
  label: text,
  /** When the team was deactivated. Absent if it is active. */
  deactivated: optional(instant),
  teamCalls: optional(TeamCalls),
  closeRTTaskManually: optional(duration),
  displayMyTeamOnly: withDefault(boolean, false),
});
export type TeamInfo = Type<typeof TeamInfo>;
