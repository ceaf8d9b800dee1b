import type { Type } from '../core/Codec';
import { JsonFailure } from '../core/JsonFailure';
import type { WSMessage } from '../core/WSMessage';
import { AddressBookUpdate } from '../messages/addressbook/AddressBookUpdate';
import { ContactContentUpdate } from '../messages/addressbook/ContactContentUpdate';
import { ActiveCallState, UserOffHook } from '../messages/call/ActiveCallState';
import { WebRTCEvent } from '../messages/call/WebRTCEvent';
import { ClientMessengerBotUpdate } from '../messages/communication/ClientMessengerBotUpdate';
import { ApiIntegration } from '../messages/config/ApiIntegration';
import { CompatibilityTag } from '../messages/config/CompatibilityTag';
import { ConfigurationUpdate } from '../messages/config/ConfigurationUpdate';
import { ConnectionId } from '../messages/config/ConnectionId';
import { ClientDashboardUpdate } from '../messages/dashboard/ClientDashboardUpdate';
import { ClientNotification } from '../messages/feed/ClientNotification';
import { GatewayUpdate } from '../messages/gateway/GatewayUpdate';
import { ClientMessageUpdate } from '../messages/messaging/ClientMessageUpdate';
import { DeviceConfigUpdate } from '../messages/sipdevice/DeviceConfigUpdate';
import { DeviceDetailUpdated } from '../messages/sipdevice/DeviceDetailUpdated';
import { SIPDeviceAvailability } from '../messages/sipdevice/SIPDeviceAvailability';
import { ClientStatisticsUpdate } from '../messages/statistics/ClientStatisticsUpdate';
import { ClientTeamStatisticsUpdate } from '../messages/statistics/ClientTeamStatisticsUpdate';
import { ClientTallyrailStatisticsUpdate } from '../messages/tallyrail/ClientTallyrailStatisticsUpdate';
import { TallyrailStatisticsConfigurationUpdate } from '../messages/tallyrail/TallyrailStatisticsConfigurationUpdate';
import { ClientTaskNotification } from '../messages/task/ClientTaskNotification';
import { TaskQueryNotification } from '../messages/task/TaskQueryNotification';
import { UserIdleNotification } from '../messages/task/UserIdleNotification';
import { UserAndTeamProfileUpdate } from '../messages/user/UserAndTeamProfileUpdate';
import { UserStateUpdate } from '../messages/user/UserStateUpdate';
import { ClientWorkspaceUpdated } from '../messages/workspace/ClientWorkspaceUpdated';

/**
 * The codecs of all push messages, keyed by type name. Many messages are meant for other apps, and this app only logs
 * them. They are still decoded, so that malformed messages and unknown types are reported as errors.
 */
const readers = {
  ActiveCallState,
  AddressBookUpdate,
  ApiIntegration,
  ClientDashboardUpdate,
  ClientMessageUpdate,
  ClientMessengerBotUpdate,
  ClientNotification,
  ClientStatisticsUpdate,
  ClientTallyrailStatisticsUpdate,
  ClientTaskNotification,
  ClientTeamStatisticsUpdate,
  ClientWorkspaceUpdated,
  CompatibilityTag,
  ConfigurationUpdate,
  ConnectionId,
  ContactContentUpdate,
  DeviceConfigUpdate,
  DeviceDetailUpdated,
  GatewayUpdate,
  SIPDeviceAvailability,
  TallyrailStatisticsConfigurationUpdate,
  TaskQueryNotification,
  UserAndTeamProfileUpdate,
  UserIdleNotification,
  UserOffHook,
  UserStateUpdate,
  WebRTCEvent,
};
type Readers = typeof readers;
type Name = keyof Readers;

/** A decoded push message with the name of its type. */
export type ServerMessage = { [N in Name]: { readonly type: N; readonly message: Type<Readers[N]> } }[Name];

const byName = new Map(Object.entries(readers));

/** Decodes a push message by the name of its type. Returns an error if the type is unknown or the data is invalid. */
export const readerFor = (type: string | undefined, data: WSMessage['data']): ServerMessage | JsonFailure => {
  const reader = byName.get(type ?? '');
  if (!reader) return new JsonFailure(`Missing reader for type ${type ?? ''}`);
  const message = reader.read(data);
  return message instanceof JsonFailure
    ? message.inField('WSMessage', 'data', reader.typeName)
    : ({ type, message } as ServerMessage);
};
