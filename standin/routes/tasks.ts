import { pagedQuery } from '../../src/core/PagedQuery';
import type { UserId } from '../../src/messages/shared/Ids';
import { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import { ordering } from '../../src/messages/task/ClientUserTaskSyntax';
import { type DateSelection, type SearchScope, TaskQuery } from '../../src/messages/task/TaskQuery';
import { answerPage } from '../paging';
import { path, route } from '../route';

const daysBack: Readonly<Record<DateSelection, number>> = { Today: 0, LastWeek: 7, LastMonth: 30 };
const startOf = (selection: DateSelection) => new Date().setHours(-24 * daysBack[selection], 0, 0, 0);

const inScope = (scope: SearchScope, holds: boolean) => scope === 'All' || (scope === 'Only') === holds;

const matches = (query: TaskQuery, asker: UserId) => {
  const { assignedTo, createdBy, taskQueryTypes, completed, subscribed, subscribedBy, from, to } = query;
  const words = query.fullText?.toLowerCase() ?? '';
  const earliest = from === undefined ? 0 : 'L' in from ? from.L : startOf(from.R);
  const types: ReadonlySet<string> = taskQueryTypes;
  return (task: ClientUserTask) =>
    (!assignedTo || (task.assignee.__tpe === 'Assigned' && assignedTo.has(task.assignee.userId))) &&
    (createdBy.size === 0 || (task.owner.__tpe === 'UserRequestOwner' && createdBy.has(task.owner.userId))) &&
    (types.size === 0 || types.has(task.tpe.__tpe.replace('EmailCommunication', 'Email'))) &&
    inScope(completed, task.result !== undefined) &&
    inScope(subscribed, task.subscribed.has(asker)) &&
    [...subscribedBy].every((userId) => task.subscribed.has(userId)) &&
    task.due.due >= earliest &&
    (to === undefined || task.due.due <= to) &&
    `${task.label} ${task.message?.content ?? ''}`.toLowerCase().includes(words);
};

export const tasks = [
  route({
    method: 'POST',
    path: path`/task/query`,
    inWorkspace: true,
    body: pagedQuery(TaskQuery),
    answer: (call) =>
      answerPage(
        call,
        ClientUserTask,
        ({ id }) => id,
        (query) => [...call.company.tasks.values()].filter(matches(query, call.person.id)).sort(ordering),
      ),
  }),
];
