import { boolean, duration, family, instant, optional, record, type Type, text, withDefault } from '../../core/Codec';
import { SkillId, TeamId } from '../shared/Ids';

const TeamVoiceApplication = family('TeamVoiceApplication', {
  Default: { skillId: SkillId },
  Customized: { skillId: SkillId },
  DeviceSimRing: { skillId: SkillId },
});

const TeamCalls = record('TeamCalls', {
  voiceApp: TeamVoiceApplication,
  transferNotAnsweredAfter: optional(duration),
  /** In parts here, unlike any other phone number. */
  teamNumber: optional(record('E164Number', { cc: text, area: text, number: text })),
});

export const TeamInfo = record('TeamInfo', {
  id: TeamId,
  label: text,
  /** Since when the team is no longer active. */
  deactivated: optional(instant),
  teamCalls: optional(TeamCalls),
  closeRTTaskManually: optional(duration),
  displayMyTeamOnly: withDefault(boolean, false),
});
export type TeamInfo = Type<typeof TeamInfo>;
