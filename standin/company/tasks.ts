import type { PublicNumber } from '../../src/messages/call/CallLegContext';
import type { Contact } from '../../src/messages/contact/Contact';
import type { E164, SkillId, UserId } from '../../src/messages/shared/Ids';
import type { TaskRequestOwner } from '../../src/messages/shared/TaskRequestOwner';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import type { TaskResultType } from '../../src/messages/task/TaskResultType';
import type { TaskType } from '../../src/messages/task/TaskType';
import type { Cast } from './cast';
import type { Chance } from './chance';
import type { Company } from './company';
import { ccId, type Skill, skillSet, tag, workspaces } from './configuration';
import { makeTask, type TaskDraft } from './makeTask';
import { ago, day, hour, minute, timeOfDay } from './times';

const common: TaskType = { __tpe: 'CommonTask', requireConfirm: false, endOfDay: false };
const wholeDay: TaskType = { __tpe: 'CommonTask', requireConfirm: false, endOfDay: true };
const endOfDay = (days: number) => timeOfDay(days + 1, 0) - 1;

const publicNumber = ({ id, phoneNumbers }: Contact): PublicNumber => ({
  e164: phoneNumbers[0]!.phone as E164,
  contactId: id,
  abId: ccId,
});
const makeCallTaskType = (chance: Chance, customer: Contact, userId: UserId, outgoing: boolean): TaskType => {
  const colleague = { ccId, partition: 0, tpe: { __tpe: 'User', userId } } as const;
  const outside = { __tpe: 'PublicCallLegContext', number: publicNumber(customer) } as const;
  return {
    __tpe: 'CallSessionTask',
    direction: outgoing
      ? { __tpe: 'Originating', from: colleague, to: outside }
      : { __tpe: 'Terminating', from: outside, to: colleague },
    nodeId: chance.id(ago(day)),
  };
};
const callResult = (chance: Chance, from: number): TaskResultType => {
  const answered = from + (3 + chance.below(20)) * 1000;
  const terminated = answered + (20 + chance.below(600)) * 1000;
  const missed = chance.happens(0.2);
  return {
    __tpe: 'CallTaskCompleted',
    ringing: from,
    answered: missed ? { L: { __tpe: 'Busy' } } : { R: answered },
    terminated: missed ? answered : terminated,
    byCaller: chance.happens(0.5),
  };
};

/** Hand-written tasks for Ann and the colleagues she works with. E-mail and messenger tasks are created elsewhere. */
const writtenTasks = (cast: Cast, chance: Chance): readonly TaskDraft[] => {
  const { user, byContact, phone, contact, storeSampleFile } = cast;
  const [ann, petr, jana] = [user('Ann'), user('Petr'), user('Jana')];
  const byUser = (userId: UserId, customer?: string): TaskRequestOwner => ({
    __tpe: 'UserRequestOwner',
    userId,
    ...(customer && { contact: [ccId, contact(customer).id] }),
  });
  const skills = (...names: readonly Skill[]): readonly SkillId[] => [...skillSet(names)];
  const missedBy = (name: string): TaskType => ({
    __tpe: 'MissedCallTask',
    target: { R: ann },
    from: [ccId, contact(name).id],
    number: phone(name),
  });

  return [
    {
      label: 'Call back about the March invoice',
      due: timeOfDay(0, 9, 30),
      tpe: { __tpe: 'CallTask', phone: phone('Dana Pátková') },
      assignee: ann,
      owner: byContact('Dana Pátková'),
      text: 'She is in the office until noon. The fixed address was cancelled in March, see her e-mail.',
      skills: skills('billing', 'cs'),
    },
    {
      label: 'Offer for the school in Kolín',
      due: timeOfDay(0, 14),
      tpe: common,
      assignee: ann,
      owner: byUser(user('Martin'), 'Milena Kadlecová'),
      text: '25 desk phones, delivery before Easter. Price list: https://www.example.com/phones',
      files: [storeSampleFile('offer.pdf', 'TaskComment'), storeSampleFile('floor-plan.png', 'TaskComment')],
      skills: skills('offers', 'orders'),
      subscribed: new Set([user('Martin'), petr]),
      hashTags: [tag('urgent')],
    },
    {
      label: 'Missed call',
      due: timeOfDay(0, 9, 50),
      tpe: missedBy('Zdeněk Dub'),
      assignee: ann,
      owner: byContact('Zdeněk Dub'),
      skills: skills('orders'),
    },
    {
      label: 'Missed call',
      due: timeOfDay(0, 11, 20),
      tpe: missedBy('Ivana Veselá'),
      assignee: ann,
      owner: byContact('Ivana Veselá'),
      skills: skills('vip'),
    },
    { label: 'Check the returned router', due: timeOfDay(0, 16, 30), tpe: { __tpe: 'ManualTask' }, assignee: ann },
    {
      label: 'Where is order 4711?',
      due: timeOfDay(0, 17),
      tpe: { __tpe: 'SMSTask', remoteNumber: phone('Thomas Finch'), outgoing: false },
      assignee: ann,
      owner: byContact('Thomas Finch'),
      text: 'Where is order 4711? Thomas Finch',
    },
    {
      label: 'Ring all who had an outage yesterday',
      due: timeOfDay(0, 15, 30),
      tpe: { __tpe: 'PhoneDialerTask', numberTypes: ['Mobile'], start: timeOfDay(0, 13), end: timeOfDay(0, 17) },
      assignee: ann,
      owner: byUser(user('Pavel')),
      text: '42 numbers. Say sorry and offer a week for free.',
      skills: skills('outages'),
    },
    {
      label: 'New customer: welcome call',
      due: timeOfDay(0, 16),
      tpe: {
        __tpe: 'WorkflowTask',
        workflowId: chance.id(ago(200 * day)),
        workflowInstanceId: chance.id(ago(day)),
      },
      assignee: ann,
      owner: byContact('Lenka Majerová'),
      text: 'Step 3 of 5. Ask whether the installation went well.',
    },
    {
      label: 'Refund to be approved',
      due: timeOfDay(0, 17, 30),
      tpe: { __tpe: 'HashTagWorkFlowTask', byHashTag: tag('refunded'), fromTask: chance.id(ago(2 * day)) },
      assignee: ann,
      owner: byUser(user('Adam'), 'Markéta Bílková'),
      text: '890 CZK for the broken headset.',
      skills: skills('billing', 'complaints'),
    },
    {
      label: 'Rota for next week',
      due: endOfDay(0),
      tpe: wholeDay,
      assignee: ann,
      owner: byUser(ann),
      text: 'Klára is back on Tuesday. Two people in the morning, four after lunch.',
    },
    { label: 'Order new headsets', due: timeOfDay(1, 10), tpe: common, assignee: ann, owner: byUser(jana) },
    {
      label: 'Team meeting',
      due: timeOfDay(1, 9),
      tpe: {
        __tpe: 'EventTask',
        dateTo: timeOfDay(1, 10),
        repeat: { __tpe: 'RepeatEvery', repeatPeriod: 'Week' },
        location: 'Room 2',
        accepted: new Set([jana, user('Lucie'), user('Tereza')]),
        refused: new Set([user('David')]),
      },
      assignee: ann,
      owner: byUser(ann),
      text: 'Numbers of the week, the new price list, cake from Emily.',
    },
    {
      label: 'Interview with a new colleague',
      due: timeOfDay(2, 13),
      tpe: {
        __tpe: 'EventTask',
        dateTo: timeOfDay(2, 14),
        repeat: { __tpe: 'NoRepeat' },
        location: 'Kavárna Zrnko',
        accepted: new Set([user('George')]),
        refused: new Set(),
      },
      assignee: ann,
      owner: byUser(user('George')),
    },
    {
      label: 'Summer holiday',
      due: timeOfDay(4, 12),
      tpe: { __tpe: 'HolidayTask', dateFrom: timeOfDay(40, 0), dateTo: timeOfDay(54, 0) },
      assignee: ann,
      owner: byUser(jana),
      text: 'Jana asks for two weeks.',
    },
    { label: 'Answer the survey of the chamber of commerce', due: timeOfDay(6, 16), tpe: common, assignee: ann },
    {
      label: 'Visit Hotel Morava with Marek',
      due: timeOfDay(3, 10),
      tpe: common,
      assignee: ann,
      owner: byUser(user('Martin'), 'Roman Hrubý'),
      text: 'Congress hall, 180 people. Take the floor plan along.',
      subscribed: new Set([user('Marek')]),
    },
    {
      label: 'Send the numbers of last month to Helena',
      due: timeOfDay(-1, 16),
      tpe: common,
      assignee: ann,
      owner: byUser(ann),
    },
    {
      label: 'New voicemail greeting',
      due: timeOfDay(0, 8),
      tpe: common,
      assignee: ann,
      closedAt: ago(50 * minute),
    },

    {
      label: 'Replace the router at Hotel Morava',
      due: timeOfDay(0, 11),
      tpe: common,
      assignee: petr,
      owner: byUser(ann, 'Ivana Veselá'),
      text: 'Reception, ask for Ms Veselá.',
      skills: skills('installation', 'internet'),
      subscribed: new Set([ann]),
      workspaceId: workspaces.support.id,
    },
    {
      label: 'Router for Blackwood Interiors',
      due: timeOfDay(0, 15),
      tpe: common,
      assignee: petr,
      owner: byUser(ann, 'Sarah Whitfield'),
      text: 'Has to arrive before Thursday.',
      skills: skills('internet', 'en'),
      subscribed: new Set([ann]),
      workspaceId: workspaces.support.id,
    },
    {
      label: 'Holiday',
      due: timeOfDay(7, 8),
      tpe: { __tpe: 'HolidayTask', dateFrom: timeOfDay(7, 0), dateTo: timeOfDay(12, 0), approved: true },
      assignee: petr,
    },
    {
      label: 'Send the signed contract',
      due: timeOfDay(-1, 15),
      tpe: common,
      assignee: jana,
      owner: byContact('Peter Langley'),
    },
    {
      label: 'Find the two missing phones of order 4711',
      due: timeOfDay(0, 12),
      tpe: common,
      assignee: jana,
      owner: byUser(ann, 'Thomas Finch'),
      subscribed: new Set([ann]),
      skills: skills('orders'),
    },
    {
      label: 'Late shift on Friday',
      due: timeOfDay(1, 17),
      tpe: common,
      offeredBy: jana,
      owner: byUser(jana),
      text: 'Can anybody take it? I have tickets for the theatre.',
      subscribed: new Set([ann]),
    },
    {
      label: 'Return of 12 phones',
      due: timeOfDay(-2, 14),
      tpe: common,
      assignee: ann,
      owner: byUser(petr, 'Karel Novák'),
      text: 'Two of them are damaged. Do we take them back?',
      skills: skills('complaints'),
      hashTags: [
        tag('urgent'),
        tag('reason', 'quality'),
        { __tpe: 'SkillHashTag', hashTagId: tag('product').hashTagId, option: 1 },
      ],
    },
    {
      label: 'Incoming call',
      due: ago(6 * minute),
      tpe: makeCallTaskType(chance, contact('Rachel Moore'), ann, false),
      assignee: ann,
      owner: byContact('Rachel Moore'),
      closedAt: ago(5 * minute),
      result: {
        __tpe: 'CallTaskCompleted',
        ringing: ago(6 * minute),
        answered: { R: ago(5 * minute) },
        terminated: ago(5 * minute),
        byCaller: false,
        forwardStatus: { __tpe: 'CallQueued' },
      },
    },
    {
      label: 'Your parcel is ready.',
      due: ago(3 * hour),
      tpe: { __tpe: 'SMSTask', remoteNumber: phone('Hana Svobodová'), outgoing: true },
      assignee: ann,
      owner: byContact('Hana Svobodová'),
      text: 'Your parcel is ready.',
      closedAt: ago(3 * hour),
      result: { __tpe: 'SMSTaskCompleted', completedAt: ago(3 * hour), failure: 'Number not in use', cancelled: false },
    },
    {
      label: 'Chat in Messages',
      due: timeOfDay(0, 16, 15),
      tpe: {
        __tpe: 'ChatTask',
        firstMessage: chance.id(ago(2 * hour)),
        gwId: chance.id(ago(300 * day)),
        tpe: { __tpe: 'AppleBusinessChat', chatRoom: 'urn:mbid:AQAAY0001' },
        outgoing: false,
      },
      assignee: ann,
    },
    {
      label: 'Complaint about a late delivery',
      due: timeOfDay(0, 12),
      tpe: common,
      owner: byContact('Jiří Vlk'),
      text: 'Zásilka měla přijít v pondělí.',
      skills: skills('complaints', 'cs'),
    },
    {
      label: 'Opening hours over Christmas?',
      due: timeOfDay(0, 13),
      tpe: { __tpe: 'SMSTask', remoteNumber: phone('Karel Novák'), outgoing: false },
      owner: byContact('Karel Novák'),
      text: 'Opening hours over Christmas?',
    },
    {
      label: 'Chat on our website',
      due: timeOfDay(0, 14, 15),
      tpe: {
        __tpe: 'ChatTask',
        firstMessage: chance.id(ago(hour)),
        gwId: chance.id(ago(300 * day)),
        tpe: { __tpe: 'AzureBotServicesChat', chatRoom: 'web-5521', channelId: 'webchat', displayName: 'Guest 5521' },
        outgoing: false,
      },
    },
  ];
};

const work = [
  'Prepare the statement for last month',
  'Change the tariff from the 1st',
  'Vyměnit kabel v rozvaděči',
  'Zavolat ohledně prodloužení smlouvy',
  'Ověřit adresu pro doručení',
  'Check the signal in the warehouse',
  'Objednat náhradní díly',
  'Write a summary of the outage',
  'Prepare a test account',
  'Zkontrolovat zálohování',
];
const sms = ['Děkuji, dorazilo.', 'Kdy přijede technik?', 'Please call me after four.', 'Jsem na místě, zvoňte.'];

/** Creates a random task, due between last month and next week. */
const makeRandomTask = (chance: Chance, users: readonly UserId[], customers: readonly Contact[]): TaskDraft => {
  const to = chance.pick(users);
  const customer = chance.pick(customers);
  const number = customer.phoneNumbers[0]!.phone as E164;
  const days = chance.happens(0.55) ? -1 - chance.below(30) : chance.below(7);
  const due = timeOfDay(days, 8 + chance.below(9), chance.pick([0, 15, 30, 45]));
  const [isDone, spent] = [chance.happens(0.92), chance.below(5 * hour)];
  const closed = due < Date.now() && isDone && { closedAt: Math.min(due + spent, ago(hour)) };
  const owner = { __tpe: 'ContactRequestOwner', abId: ccId, contactId: customer.id } as const;
  const shared = { due, assignee: to, owner, ...closed };
  const outgoing = chance.happens(0.4);
  const began = Math.min(due, ago(2 * hour));

  return chance.pick<() => TaskDraft>([
    () => ({ ...shared, label: chance.pick(work), tpe: common }),
    () => ({ ...shared, label: chance.pick(work), tpe: { __tpe: 'ManualTask' } }),
    () => ({
      ...shared,
      due: began,
      closedAt: began + 10 * minute,
      label: outgoing ? 'Outgoing call' : 'Incoming call',
      tpe: makeCallTaskType(chance, customer, to, outgoing),
      result: callResult(chance, began),
    }),
    () => ({
      ...shared,
      label: 'Missed call',
      tpe: { __tpe: 'MissedCallTask', target: { R: to }, from: [ccId, customer.id], number },
      ...(closed && { result: { __tpe: 'MissedCallCompleted', wasCalledBack: outgoing } }),
    }),
    () => {
      const label = chance.pick(sms);
      const result = closed && { __tpe: 'SMSTaskCompleted' as const, completedAt: closed.closedAt, cancelled: false };
      return {
        ...shared,
        label,
        text: label,
        tpe: { __tpe: 'SMSTask', remoteNumber: number, outgoing },
        ...(result && { result }),
      };
    },
    () => ({ ...shared, label: chance.pick(work), tpe: { __tpe: 'CallTask', phone: number } }),
  ])();
};

export const makeSampleTasks = (
  company: Company,
  cast: Cast,
  chance: Chance,
  count: number,
): readonly ClientUserTask[] => {
  const written = writtenTasks(cast, chance);
  const users = [...company.userStates.keys()];
  const customers = [...company.contacts.values()].filter(
    ({ tpe, relation, deactivated }) => tpe.__tpe === 'Person' && relation.size > 0 && !deactivated,
  );
  const others = Array.from({ length: count - written.length }, () => makeRandomTask(chance, users, customers));
  return [...written, ...others].map((draft) => makeTask(chance, draft));
};
