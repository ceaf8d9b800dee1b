import type { E164, UserId } from '../../src/messages/shared/Ids';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import type { TaskType } from '../../src/messages/task/TaskType';
import { newId } from './newId';
import type { Person } from './people';

/** A time of day some days from today. */
const at = (days: number, hour: number, minute = 0) => {
  const date = new Date();
  date.setDate(date.getDate() + days);
  return date.setHours(hour, minute, 0, 0);
};

const task = (
  label: string,
  due: number,
  tpe: TaskType,
  assignee?: UserId,
  more?: Partial<ClientUserTask>,
): ClientUserTask => ({
  id: newId(due - 86_400_000),
  label,
  owner: { __tpe: 'Anonymous' },
  assignee: assignee ? { __tpe: 'Assigned', userId: assignee } : { __tpe: 'UnAssigned' },
  due: { due },
  files: [],
  tpe,
  linked: new Set(),
  subscribed: new Set(),
  lastComment: 0,
  lastLog: 0,
  hashTags: [],
  workflow: new Map(),
  ...more,
});

const common: TaskType = { __tpe: 'CommonTask', requireConfirm: false, endOfDay: false };
const number = (text: string) => text as E164;
const message = (content: string) => ({ message: { content, isPrivate: false } });

export const sampleTasks = (people: readonly Person[]) => {
  const [ann, petr, jana] = people.map(({ id }) => id);
  return [
    task('Call back about the March invoice', at(0, 9, 30), { __tpe: 'CallTask', phone: number('+420601234567') }, ann),
    task('Offer for the school in Kolín', at(0, 14), common, ann, message('25 desk phones, delivery before Easter.')),
    task('Check the returned router', at(0, 16, 30), { __tpe: 'ManualTask' }, ann),
    task(
      'Where is order 4711?',
      at(0, 17),
      { __tpe: 'SMSTask', remoteNumber: number('+420777654321'), outgoing: false },
      ann,
    ),
    task('Order new headsets', at(1, 10), common, ann),
    task(
      'Team meeting',
      at(2, 9),
      {
        __tpe: 'EventTask',
        dateTo: at(2, 10),
        repeat: { __tpe: 'RepeatEvery', repeatPeriod: 'Week' },
        location: 'Room 2',
        accepted: new Set(jana && [jana]),
        refused: new Set(),
      },
      ann,
    ),
    task('Replace the router at Hotel Morava', at(0, 11), common, petr, message('Reception, ask for Ms Veselá.')),
    task('Holiday', at(7, 8), { __tpe: 'HolidayTask', dateFrom: at(7, 0), dateTo: at(12, 0) }, petr),
    task('Send the signed contract', at(-1, 15), common, jana),
    task('Complaint about a late delivery', at(0, 12), common),
    task('Opening hours over Christmas?', at(0, 13), {
      __tpe: 'SMSTask',
      remoteNumber: number('+420605111222'),
      outgoing: false,
    }),
    task('New voicemail greeting', at(0, 8), common, ann, {
      result: [at(0, 8, 20), { __tpe: 'Completed', cancelled: false, hashTag: new Set() }],
    }),
  ];
};
