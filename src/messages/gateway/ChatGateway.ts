import { array, duration, family, optional, orAbsent, record, type Type, text, withDefault } from '../../core/Codec';
import { nameOf } from '../../core/Id';
import { FacebookPageId, GatewayId, WorkspaceId } from '../shared/Ids';
import { redacted } from '../shared/redacted';

const ClientFacebookPage = record('ClientFacebookPage', {
  id: FacebookPageId,
  name: text,
  accessToken: optional(redacted(text)),
  incomingWorkTime: duration,
  outgoingWaitTime: duration,
  workspaceId: optional(WorkspaceId),
});

const ClientChatGatewayType = family('ClientChatGatewayType', {
  FacebookMessenger: {
    verifyToken: redacted(text),
    secret: optional(redacted(text)),
    pages: withDefault(array(ClientFacebookPage), []),
  },
  AppleBusinessChat: {
    businessId: nameOf('BusinessId'),
    incomingWorkTime: duration,
    outgoingWaitTime: duration,
    workspaceId: optional(WorkspaceId),
    /** A null secret is not the same as a missing one. */
    oAuth2clientSecret: optional(redacted(orAbsent(text))),
  },
  AzureBotServices: {
    botAppId: nameOf('MicrosoftAppId'),
    botAppPassword: optional(redacted(text)),
    incomingWorkTime: duration,
    outgoingWaitTime: duration,
    workspaceId: optional(WorkspaceId),
  },
});

/** A messenger channel that the company has configured. */
export const ChatGateway = record('ChatGateway', { gwId: GatewayId, label: text, tpe: ClientChatGatewayType });
export type ChatGateway = Type<typeof ChatGateway>;
