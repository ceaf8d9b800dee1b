import { makeChannel } from '../push';
import { castOf } from './cast';
import { makeChance } from './chance';
import { addChats } from './chats';
import { addSampleComments } from './comments';
import type { Company } from './company';
import { makeSampleContactRecords } from './contactRecords';
import { makeSampleContacts } from './contacts';
import { addSampleEmails } from './emails';
import { mailAccounts, makeSampleGateways } from './gateways';
import { addSampleConversations } from './messenger';
import { addNotifications } from './notifications';
import { makeSamplePeople } from './people';
import { fillRegularCustomer } from './regularCustomer';
import { makeSampleQueries } from './savedQueries';
import { makeSampleTasks } from './tasks';

const taskCount = 220;

/**
 * Creates the sample company as it looks in the middle of a working day. Only the times, the notifications, and which
 * tasks are closed depend on when it is created.
 */
export const createCompany = (): Company => {
  const chance = makeChance(6);
  const { people, userStates, usage, offHook, invited } = makeSamplePeople();
  const colleagues = people.filter(({ id }) => !invited.has(id));
  const contacts = makeSampleContacts(colleagues);
  const records = makeSampleContactRecords(contacts.values(), colleagues);
  const company: Company = {
    people: new Map(people.map((person) => [person.id, person])),
    verifiers: new Map(),
    invited,
    userStates,
    usage,
    offHook,
    savedQueries: new Map([...userStates.keys()].map((userId) => [userId, makeSampleQueries(chance, userId)])),
    gateways: makeSampleGateways(),
    mailAccounts,
    contacts,
    contactHistory: records.history,
    notes: records.notes,
    tasks: new Map(),
    comments: new Map(),
    emails: new Map(),
    conversations: new Map(),
    calls: new Map(),
    rooms: new Map(),
    chats: new Map(),
    notifications: new Map(),
    lastFullAck: new Map(),
    files: new Map(),
    nextPageByCursor: new Map(),
    channel: makeChannel(),
  };

  const cast = castOf(company, chance);
  const conversationTasks = [
    ...addSampleEmails(company, cast, chance),
    ...addSampleConversations(company, cast, chance),
  ];
  const others = makeSampleTasks(company, cast, chance, taskCount - conversationTasks.length);
  for (const task of addSampleComments(company, cast, chance, [...conversationTasks, ...others])) {
    company.tasks.set(task.id, task);
  }
  fillRegularCustomer(company, cast, chance);
  addChats(company, cast, chance);
  addNotifications(company, chance);
  return company;
};
