import { map, optional, record, set, type Type, taggedUnion, text } from '../../core/Codec';
import { idCodecOf } from '../../core/Id';
import { FacebookPageId, SkillId } from '../shared/Ids';

export const BotConfigurationId = idCodecOf('BotConfiguration');
export type BotConfigurationId = Type<typeof BotConfigurationId>;

const BotConfiguration = record('BotConfiguration', {
  id: BotConfigurationId,
  defaultSkill: SkillId,
  chatEntryPoint: map(text, SkillId),
  label: text,
  /** No types of bot application are defined yet, so decoding fails if this field is present. */
  app: optional(taggedUnion<Record<string, never>>('BotApplication', {})),
});

/** Pushed when the company's messenger bots or their assigned Facebook pages change. */
export const ClientMessengerBotUpdate = taggedUnion('ClientMessengerBotUpdate', {
  MessengerBotUpdated: { bot: BotConfiguration },
  MessengerBots: {
    bots: map(BotConfigurationId, BotConfiguration),
    assignments: map(BotConfigurationId, set(FacebookPageId)),
  },
  MessengerBotAssignmentUpdated: { botId: BotConfigurationId, pages: set(FacebookPageId) },
});
export type ClientMessengerBotUpdate = Type<typeof ClientMessengerBotUpdate>;
