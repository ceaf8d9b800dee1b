import { expect, test } from 'vitest';
import { JsonFailure } from '../core/JsonFailure';
import { readerFor } from './ServerMessage';

const pushed = [
  ...['UserAndTeamProfileUpdate', 'ConfigurationUpdate', 'AddressBookUpdate', 'ClientMessageUpdate'],
  ...['ClientTaskNotification', 'ActiveCallState', 'ClientDashboardUpdate', 'SIPDeviceAvailability', 'ApiIntegration'],
  ...['ConnectionId', 'WebRTCEvent', 'ClientStatisticsUpdate', 'ClientTeamStatisticsUpdate', 'ClientNotification'],
  ...['DeviceDetailUpdated', 'DeviceConfigUpdate', 'TaskQueryNotification', 'ClientTallyrailStatisticsUpdate'],
  ...['TallyrailStatisticsConfigurationUpdate', 'UserOffHook', 'GatewayUpdate', 'ContactContentUpdate'],
  ...['UserStateUpdate', 'ClientMessengerBotUpdate', 'CompatibilityTag', 'UserIdleNotification'],
  'ClientWorkspaceUpdated',
];
const failure = (type: string | undefined, data: object) => {
  const read = readerFor(type, data as never);
  return read instanceof JsonFailure ? read.message : undefined;
};

test('has a reader for every push message', () => {
  expect(new Set(pushed).size).toBe(27);
  expect(pushed.filter((type) => failure(type, {})?.startsWith('Missing reader'))).toEqual([]);
});

test.each([undefined, '', 'MobileOffHooks', 'connectionId', 'constructor', '__proto__'])(
  'rejects a frame of type %s',
  (type) => expect(failure(type, {})).toBe(`Missing reader for type ${type ?? ''}`),
);

test('returns the message with its type, or an error that names the invalid field', () => {
  const cxId = '0000000a-0000-1000-8000-000000000000';
  expect(readerFor('ConnectionId', { cxId })).toEqual({ type: 'ConnectionId', message: { cxId } });
  expect(failure('ConnectionId', {})).toBe(
    'Failed to read WSMessage.data: ConnectionIdFailed to read ConnectionId.cxId: Id',
  );
});
