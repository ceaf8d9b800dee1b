import { useEffect, useReducer } from 'react';
import { isEndOfDay } from '../../core/DateTimeUtil';
import type { Pages } from '../../core/Pages';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import { dueMillis } from '../../messages/task/ClientUserTaskSyntax';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { ActivityItem } from '../../ui/components/ActivityItem';
import { ListHeader } from '../../ui/components/ListHeader';
import { listedTaskIcon } from '../../ui/components/taskIcon';
import { Labels } from '../../ui/labels/Labels';
import { List } from '../../ui/native/List';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { useContacts } from '../email/useContacts';
import { type ListedTasks, type TaskEntry, type TaskRow, taskEntries } from './taskEntries';

export interface TaskList extends Omit<ListedTasks, 'contacts'> {
  readonly addressBookId: AddressBookId;
  readonly pages: Pages;
}

/** A timer cannot wait any longer. */
const longestWait = 2 ** 31 - 1;

/** Draws the component again as soon as a moment has passed. */
const useLookAfter = (moment: number | undefined) => {
  const [, look] = useReducer((looks: number) => looks + 1, 0);
  useEffect(() => {
    if (moment === undefined) return;
    const timer = setTimeout(look, Math.min(moment + 1 - Date.now(), longestWait));
    return () => clearTimeout(timer);
  });
};

const isDay = (entry: TaskEntry) => typeof entry === 'number';
const keyOf = (entry: TaskEntry) => (typeof entry === 'number' ? String(entry) : entry.task.id);

/** "Me > Eva Brown": who has a task, and for which customer. */
const whose = ({ assignee, customer }: TaskRow) => {
  if (!assignee) return '';
  const name = assignee === 'me' ? Labels.task.me : UserInfoSyntax.fullName(assignee);
  return customer ? `${name} > ${ContactSyntax.displayName(customer)}` : name;
};

const stateOf = ({ task, overdue }: TaskRow) => {
  if (task.result) return { color: Colors.grayLight, state: Labels.task.closed };
  return overdue ? { color: Colors.red, state: Labels.task.overdue } : { color: Colors.green, state: Labels.task.open };
};

const draw = (entry: TaskEntry) => {
  if (typeof entry === 'number') {
    const { container, text } = Container.listHeader;
    return <ListHeader title={Labels.dateTimeFormat.formatDate(entry)} boxStyle={container} titleStyle={text} />;
  }
  const { task, skills } = entry;
  const { color, state } = stateOf(entry);
  const kind = Labels.taskKind(task);
  const due = dueMillis(task);
  return (
    <ActivityItem
      icon={listedTaskIcon(task)}
      color={color}
      state={kind ? `${state}, ${kind}` : state}
      title={Labels.taskTitle(task) || (kind ?? '')}
      subtitle={whose(entry)}
      trailing={isEndOfDay(due) ? '' : Labels.dateTimeFormat.formatTime(due)}
      task={task}
      skills={skills}
    />
  );
};

type Props = TaskList & Required<Pick<List<TaskEntry>, 'empty' | 'topFor' | 'onMore'>>;

/** Tasks by the days on which they are due. One turns red as soon as its time has passed. */
export const TaskList = ({ pages, addressBookId, empty, topFor, onMore, ...tasks }: Props) => {
  const owners = tasks.tasks.flatMap(({ owner }) => TaskRequestOwnerSyntax.contactId(owner) ?? []);
  const contacts = useContacts(addressBookId, owners);
  const now = Date.now();
  useLookAfter(tasks.tasks.map(dueMillis).find((due) => due >= now));
  return (
    <List
      label={Labels.navigation.tasks}
      rows={taskEntries({ ...tasks, contacts }, now)}
      keyOf={keyOf}
      draw={draw}
      isHeading={isDay}
      recycle
      rowHeight={64}
      pages={pages}
      {...{ topFor, empty, onMore }}
    />
  );
};
