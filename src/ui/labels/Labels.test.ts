import { afterEach, expect, test } from 'vitest';
import { read } from '../../../test/read';
import { ClientUserTask } from '../../messages/task/ClientUserTask';
import { Labels, setLocale } from './Labels';

afterEach(() => setLocale('en_US'));

test.each([
  ['cs_CZ', 'cs_CZ'],
  ['cs_US', 'cs_CZ'],
  ['cs', 'en_US'],
  ['en_GB', 'en_US'],
  ['cs_SK', 'en_US'],
])('setLocale("%s") selects the texts of %s', (locale, shown) => {
  setLocale(locale);
  expect(Labels.locale).toBe(shown);
});

test.each([
  [4, '4 new messages', '4 nové zprávy'],
  [5, '5 new messages', '5 nových zpráv'],
])('uses the plural form of the language for %i new messages', (count, english, czech) => {
  expect(Labels.notificationPanel.newMessages(count)).toBe(english);
  setLocale('cs_CZ');
  expect(Labels.notificationPanel.newMessages(count)).toBe(czech);
});

test.each([
  [1, '1 result', '1 výsledek'],
  [4, '4 results', '4 výsledky'],
  [5, '5 results', '5 výsledků'],
])('uses the plural form of the language for %i search results', (count, english, czech) => {
  expect(Labels.list.found(count, true)).toBe(english);
  setLocale('cs_CZ');
  expect(Labels.list.found(count, true)).toBe(czech);
});

test('uses the date format of the language, but the same time format for all languages', () => {
  const morning = new Date(2024, 2, 7, 9, 5, 3).getTime();
  const { formatDate, formatTime } = Labels.dateTimeFormat;
  expect([formatDate(morning), formatDate(morning, true)]).toEqual(['03/07/2024', '03/07/2024 09:05']);
  expect([formatTime(morning), formatTime(morning, true)]).toEqual(['09:05', '09:05:03']);
  expect(formatTime(new Date(2024, 2, 7).getTime())).toBe('00:00');
  setLocale('cs_CZ');
  expect(Labels.dateTimeFormat.formatDate(morning, true)).toBe('07. 03. 2024 09:05');
});

const id = '00000001-0000-1000-8000-000000000000';
const ownLeg = { ccId: id, partition: 1, tpe: { __tpe: 'Device', deviceId: id } };
const publicLeg = { __tpe: 'PublicCallLegContext' };
const call = (direction: object) => ({ __tpe: 'CallSessionTask', nodeId: id, direction });
const incoming = call({ __tpe: 'Terminating', from: publicLeg, to: ownLeg });
const outgoing = call({ __tpe: 'Originating', from: ownLeg, to: publicLeg });
const queued = {
  __tpe: 'CallTaskCompleted',
  answered: { R: 1 },
  terminated: 2,
  byCaller: true,
  forwardStatus: { __tpe: 'CallQueued' },
};
const chat = {
  __tpe: 'ChatTask',
  firstMessage: id,
  gwId: id,
  tpe: { __tpe: 'AppleBusinessChat', chatRoom: 'room' },
  outgoing: false,
};
const missed = { __tpe: 'MissedCallTask', target: { R: id }, from: [id, id] };

test.each([
  ['an open incoming call', incoming, undefined, 'Incoming call', 'Incoming call'],
  ['a queued call', incoming, queued, 'Incoming call', 'Incoming call - In queue'],
  ['an outgoing call', outgoing, queued, 'Outgoing call', 'Outgoing call'],
  ['a missed call', missed, undefined, 'Missed', 'Missed call'],
  ['a sent SMS', { __tpe: 'SMSTask', remoteNumber: '+420123456789', outgoing: true }, undefined, 'Outgoing SMS'],
  ['a chat', chat, undefined, 'Business Chat', 'Own name'],
  ['any other task', { __tpe: 'ManualTask' }, undefined, 'Own name'],
  ['a task without a name', { __tpe: 'ManualTask' }, undefined, 'Task', 'Task', ''],
])('returns the title and subtitle of %s', (_, tpe, result, title, subtitle = title, label = 'Own name') => {
  const task = read(ClientUserTask, {
    id,
    label,
    owner: { __tpe: 'Anonymous' },
    assignee: { __tpe: 'UnAssigned' },
    due: { due: 5 },
    tpe,
    result: result && [2, result],
  });
  expect([Labels.taskTitle(task), Labels.taskSubtitle(task)]).toEqual([title, subtitle]);
});

test.each([
  ['forwarded and missed', { answered: { R: 1 }, forwardStatus: { __tpe: 'CallBack', callBack: id } }, 'Missed call'],
  ['forwarded to a queue', { answered: { L: { __tpe: 'Busy' } }, forwardStatus: { __tpe: 'CallQueued' } }, 'In queue'],
  ['not answered', { answered: { L: { __tpe: 'Busy' } } }, 'Busy'],
  ['answered', { answered: { R: 1 } }, 'Connected'],
])('describes the result of a call that was %s', (_, how, text) => {
  expect(Labels.callResultText(how as Parameters<typeof Labels.callResultText>[0])).toBe(text);
});

test('does not translate user-defined types of phone numbers and e-mail addresses', () => {
  setLocale('cs_CZ');
  expect(Labels.phoneTypeName({ __tpe: 'Fixed' })).toBe('Pevná');
  expect(Labels.phoneTypeName({ __tpe: 'Custom', tag: 'Boat' })).toBe('Boat');
  expect(Labels.emailTypeName({ __tpe: 'Custom', tag: 'Boat' })).toBe('Boat');
});
