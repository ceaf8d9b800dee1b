import {
  array,
  duration,
  nullable,
  optional,
  record,
  type Type,
  taggedUnion,
  text,
  withDefault,
} from '../../core/Codec';
import { nameCodecOf } from '../../core/Id';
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

const ClientChatGatewayType = taggedUnion('ClientChatGatewayType', {
  FacebookMessenger: {
    verifyToken: redacted(text),
    secret: optional(redacted(text)),
    pages: withDefault(array(ClientFacebookPage), []),
  },
  AppleBusinessChat: {
    businessId: nameCodecOf('BusinessId'),
    incomingWorkTime: duration,
    outgoingWaitTime: duration,
    workspaceId: optional(WorkspaceId),
    /** Decoding distinguishes a `null` secret from a missing one. */
    oAuth2clientSecret: optional(redacted(nullable(text))),
  },
  AzureBotServices: {
    botAppId: nameCodecOf('MicrosoftAppId'),
    botAppPassword: optional(redacted(text)),
    incomingWorkTime: duration,
    outgoingWaitTime: duration,
    workspaceId: optional(WorkspaceId),
  },
});

/** A messenger channel that the company has configured. */
export const ChatGateway = record('ChatGateway', { gwId: GatewayId, label: text, tpe: ClientChatGatewayType });
export type ChatGateway = Type<typeof ChatGateway>;
