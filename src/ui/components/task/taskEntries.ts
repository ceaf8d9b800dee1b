import { endOfDay } from '../../../core/DateTimeUtil';
import type { SkillInfo } from '../../../messages/config/SkillInfo';
import type { Contact } from '../../../messages/contact/Contact';
import type { ContactId, SkillId, UserId } from '../../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../../messages/shared/TaskRequestOwnerSyntax';
import type { ClientUserTask } from '../../../messages/task/ClientUserTask';
import * as ClientUserTaskSyntax from '../../../messages/task/ClientUserTaskSyntax';
import * as TaskAssigneeSyntax from '../../../messages/task/TaskAssigneeSyntax';
import type { UserInfo } from '../../../messages/user/UserInfo';

/** The tasks of a list, and the users, contacts and skills that they refer to. */
export interface ListedTasks {
  /** `makeTaskEntries` needs the tasks sorted by due date, the earliest first. */
  readonly tasks: readonly ClientUserTask[];
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly currentUserId: UserId;
  /** The customers of the tasks. Customers that are not loaded yet are missing. */
  readonly contacts?: ReadonlyMap<ContactId, Contact | undefined> | undefined;
  readonly skills: ReadonlyMap<SkillId, SkillInfo>;
}
export interface TaskRow {
  readonly task: ClientUserTask;
  readonly assignee?: UserInfo | 'me' | undefined;
  readonly customer?: Contact | undefined;
  readonly skills: ReadonlyMap<SkillId, SkillInfo>;
  readonly overdue: boolean;
}
/** An entry in a list of tasks: either the heading of a day, given as the day's last millisecond, or a task. */
export type TaskEntry = number | TaskRow;

const getAssignee = ({ assignee }: ClientUserTask, { users, currentUserId }: ListedTasks): TaskRow['assignee'] => {
  const userId = TaskAssigneeSyntax.assignedUser(assignee);
  const user = userId && users.get(userId);
  return user && userId === currentUserId ? 'me' : user;
};
const getCustomer = ({ owner }: ClientUserTask, { contacts }: ListedTasks) => {
  const contactId = TaskRequestOwnerSyntax.contactId(owner);
  return contactId && contacts?.get(contactId);
};

const makeTaskRow = (task: ClientUserTask, list: ListedTasks, now: number): TaskRow => ({
  task,
  assignee: getAssignee(task, list),
  customer: getCustomer(task, list),
  skills: list.skills,
  overdue: !task.result && ClientUserTaskSyntax.dueMillis(task) < now,
});

/** Returns the tasks with a heading before the tasks of each day. */
export const makeTaskEntries = (list: ListedTasks, now: number): readonly TaskEntry[] => {
  const entries: TaskEntry[] = [];
  let day = Number.NEGATIVE_INFINITY;
  for (const task of list.tasks) {
    if (ClientUserTaskSyntax.dueMillis(task) > day) {
      day = endOfDay(ClientUserTaskSyntax.dueMillis(task));
      entries.push(day);
    }
    entries.push(makeTaskRow(task, list, now));
  }
  return entries;
};
