import { type Type, taggedUnion } from '../../core/Codec';
import { UserId, WorkflowId, WorkflowInstanceId } from '../shared/Ids';
import { BotConfigurationId } from './ClientMessengerBotUpdate';

/** The author of a message from the company. */
export const MessageSource = taggedUnion('MessageSource', {
  BotSource: { botId: BotConfigurationId },
  UserSource: { userId: UserId },
  WorkflowSource: { workflowId: WorkflowId, workflowInstanceId: WorkflowInstanceId },
});
export type MessageSource = Type<typeof MessageSource>;
