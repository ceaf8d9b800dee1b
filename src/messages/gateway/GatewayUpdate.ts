import {
  base64,
  boolean,
  duration,
  enumeration,
  instant,
  int32,
  map,
  optional,
  record,
  type Type,
  taggedUnion,
  text,
} from '../../core/Codec';
import { nameCodecOf } from '../../core/Id';
import { GatewayId, MailAccountName, SkillId } from '../shared/Ids';
import { redacted } from '../shared/redacted';
import { ApplePayGateway } from './ApplePayGateway';
import { ChatGateway } from './ChatGateway';
import { MailAccount } from './MailAccount';
import { MailAccountState } from './MailAccountState';
import { SalesForceGateway } from './SalesForceGateway';

const server = { serverAddress: text, serverPort: int32 };
const SMTPConfig = record('SMTPConfig', server);
const accounts = map(MailAccountName, MailAccount);
const accountState = map(MailAccountName, MailAccountState);

const ClientIBMWatsonAssistantConfiguration = record('ClientIBMWatsonAssistantConfiguration', {
  serviceEndPoint: enumeration(
    'IBMWatsonAssistantEndpoint',
    'Dallas',
    'WashingtonDC',
    'Frankfurt',
    'Sydney',
    'Tokyo',
    'London',
    'Seoul',
  ),
  watsonInstanceId: nameCodecOf('IBMWatsonInstanceId'),
  allowWatsonLearning: boolean,
});

/**
 * Push message with a gateway's configuration, or with the id of a removed gateway. Gateways connect the service to
 * other systems, such as mail servers.
 */
export const GatewayUpdate = taggedUnion('GatewayUpdate', {
  MailGateway: {
    gwId: GatewayId,
    label: text,
    smtp: SMTPConfig,
    imap: record('IMAPConfig', server),
    accounts,
    accountState,
  },
  MailgunGateway: {
    gwId: GatewayId,
    label: text,
    smtp: SMTPConfig,
    accounts,
    accountState,
    webhookConfig: optional(record('MailgunWebHookConfig', { signingKey: redacted(base64) })),
  },
  ChatGateway,
  IBMWatsonAssistantGateway: { gwId: GatewayId, label: text, cfg: ClientIBMWatsonAssistantConfiguration },
  ApplePayGateway,
  AndroidGateway: {
    gwId: GatewayId,
    label: text,
    manufacturer: text,
    model: text,
    ping: instant,
    skill: optional(SkillId),
    taskTimeout: duration,
  },
  SalesForceGateway,
  RemoveGateway: { gwId: GatewayId },
});
export type GatewayUpdate = Type<typeof GatewayUpdate>;
export type ConfiguredGateway = Exclude<GatewayUpdate, { readonly __tpe: 'RemoveGateway' }>;
