import { isEndOfDay } from '../../../core/DateTimeUtil';
import { memoizePerObject } from '../../../core/memoizePerObject';
import type { PagesState } from '../../../core/Pages';
import * as ContactSyntax from '../../../messages/contact/ContactSyntax';
import type { AddressBookId } from '../../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../../messages/shared/TaskRequestOwnerSyntax';
import type { ClientUserTask } from '../../../messages/task/ClientUserTask';
import * as ClientUserTaskSyntax from '../../../messages/task/ClientUserTaskSyntax';
import * as UserInfoSyntax from '../../../messages/user/UserInfoSyntax';
import { Labels } from '../../labels/Labels';
import { List } from '../../native/list/List';
import { useRerenderAt } from '../../native/useRerender';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { ListHeader } from '../ListHeader';
import { useLastResults } from '../search/useLastResults';
import { useContacts } from '../useContacts';
import { ActivityItem } from './ActivityItem';
import { type ListedTasks, makeTaskEntries, type TaskEntry, type TaskRow } from './taskEntries';
import { getListedTaskIcon } from './taskIcon';

export interface TaskList extends Omit<ListedTasks, 'contacts'> {
  readonly addressBookId: AddressBookId;
  readonly pages: PagesState;
  /** Whether the tasks are still the result of the previous query. */
  readonly isOutdated?: boolean;
}

const isDay = (entry: TaskEntry) => typeof entry === 'number';
const keyOf = (entry: TaskEntry) => (typeof entry === 'number' ? String(entry) : entry.task.id);

/** Returns the assignee and the customer of a task as "Me > Eva Brown". */
const describeParties = ({ assignee, customer }: TaskRow) => {
  if (!assignee) return '';
  const name = assignee === 'me' ? Labels.task.me : UserInfoSyntax.fullName(assignee);
  return customer ? `${name} > ${ContactSyntax.displayName(customer)}` : name;
};

const getStateDisplay = ({ task, overdue }: TaskRow) => {
  if (task.result) return { color: Colors.grayLight, state: Labels.task.closed };
  return overdue ? { color: Colors.red, state: Labels.task.overdue } : { color: Colors.green, state: Labels.task.open };
};

/** Adds the phone number to the title of a call: "Incoming call (+420601234567)". */
const addPhoneNumber = (task: ClientUserTask, title: string) => {
  const party = ClientUserTaskSyntax.callParty(task);
  return party ? `${title} (${party.e164})` : title;
};

const makeEntryRenderer = (withPhoneNumbers: boolean) => (entry: TaskEntry) => {
  if (typeof entry === 'number') {
    const { container, text } = Container.listHeader;
    return <ListHeader title={Labels.dateTimeFormat.formatDate(entry)} boxStyle={container} titleStyle={text} />;
  }
  const { task, skills } = entry;
  const { color, state } = getStateDisplay(entry);
  const kind = Labels.taskIconText(task);
  const title = Labels.taskTitle(task);
  const due = ClientUserTaskSyntax.dueMillis(task);
  return (
    <ActivityItem
      icon={getListedTaskIcon(task)}
      color={color}
      state={kind ? `${state}, ${kind}` : state}
      title={withPhoneNumbers ? addPhoneNumber(task, title) : title}
      subtitle={describeParties(entry)}
      trailing={isEndOfDay(due) ? '' : Labels.dateTimeFormat.formatTime(due)}
      task={task}
      skills={skills}
    />
  );
};

const [renderEntry, renderEntryWithNumber] = [makeEntryRenderer(false), makeEntryRenderer(true)];

interface Props
  extends TaskList,
    Pick<List<TaskEntry>, 'newestLast' | 'searchText'>,
    Required<Pick<List<TaskEntry>, 'empty' | 'onLoadMore'>> {
  readonly scrollResetKey: unknown;
  /** Shows the phone number of the other party in the title of each call. */
  readonly withPhoneNumbers?: boolean;
}

/** Sorts tasks by due date, because the service does not always return them in this order. */
const sortByDue = memoizePerObject((tasks: readonly ClientUserTask[]) =>
  tasks.every((task, at) => at === 0 || ClientUserTaskSyntax.ordering(tasks[at - 1]!, task) <= 0)
    ? tasks
    : [...tasks].sort(ClientUserTaskSyntax.ordering),
);

/** A list of tasks, grouped by the day on which they are due. A task turns red as soon as it is overdue. */
export const TaskList = ({ addressBookId, newestLast = false, withPhoneNumbers = false, ...props }: Props) => {
  const { isOutdated = false, scrollResetKey, searchText, onLoadMore, ...list } = props;
  const tasks = sortByDue(list.tasks);
  const { hidesOldRows, pages, shownQueryData: empty } = useLastResults(isOutdated, props.pages, props.empty);
  const owners = tasks.flatMap(({ owner }) => TaskRequestOwnerSyntax.contactId(owner) ?? []);
  const contacts = useContacts(addressBookId, owners);
  const now = Date.now();
  const next = tasks.find((task) => ClientUserTaskSyntax.dueMillis(task) >= now);
  useRerenderAt(next && ClientUserTaskSyntax.dueMillis(next) + 1);
  return (
    <List
      label={Labels.navigation.tasks}
      rows={hidesOldRows ? [] : makeTaskEntries({ ...list, tasks, contacts }, now)}
      keyOf={keyOf}
      renderRow={withPhoneNumbers ? renderEntryWithNumber : renderEntry}
      isHeading={isDay}
      recycleRows
      rowHeight={64}
      {...{ newestLast, pages, scrollResetKey, searchText, isOutdated, empty, onLoadMore }}
    />
  );
};
