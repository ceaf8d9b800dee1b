import { family, type Type } from '../../core/Codec';
import { UserId, WorkflowId, WorkflowInstanceId } from '../shared/Ids';
import { BotConfigurationId } from './ClientMessengerBotUpdate';

/** Who wrote a message on the company's side. */
export const MessageSource = family('MessageSource', {
  BotSource: { botId: BotConfigurationId },
  UserSource: { userId: UserId },
  WorkflowSource: { workflowId: WorkflowId, workflowInstanceId: WorkflowInstanceId },
});
export type MessageSource = Type<typeof MessageSource>;
