import { change } from '../core/change';
import { endOfDay, isEndOfDay } from '../core/DateTimeUtil';
import { Equal } from '../effect';
import type { Contact } from '../messages/contact/Contact';
import * as AssignableToSyntax from '../messages/shared/AssignableToSyntax';
import type { AddressBookId, TaskId, UserId } from '../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../messages/shared/TaskRequestOwnerSyntax';
import { bareTask } from '../messages/task/bareTask';
import type { ClientTaskUpdate } from '../messages/task/ClientTaskUpdate';
import type { ClientUserTask } from '../messages/task/ClientUserTask';
import * as TaskAssigneeSyntax from '../messages/task/TaskAssigneeSyntax';
import { diffTask } from '../messages/task/TaskUtil';
import type { Editable } from './Editable';
import type { TaskFormContent, TaskFormState } from './TaskFormState';

interface Beginning {
  readonly now: number;
  /** The task that is to be changed. */
  readonly edited?: ClientUserTask | undefined;
  /** The task that a new one follows up, if it is known, and when the new one is due. */
  readonly followed?: ClientUserTask | undefined;
  readonly due?: number | undefined;
  /** Of the one or the other. */
  readonly customer?: Contact | undefined;
}

const chosen = <A>(items: Iterable<A>): Editable<ReadonlySet<A>> => ({ value: new Set(items) });

/** A follow-up begins with the same people, skills and customer. */
export const open = ({ now, edited, followed, due, customer }: Beginning): TaskFormState => {
  const task = edited ?? followed;
  const assignableTo = task?.assignableTo;
  const assignee = task && TaskAssigneeSyntax.assignedUser(task.assignee);
  const begun: TaskFormContent = {
    name: edited?.label ?? '',
    due: due ?? edited?.due.due ?? endOfDay(now),
    description: edited?.message?.content ?? '',
    files: (edited?.files ?? []).map((content) => ({ content })),
    formAssignees: chosen([
      ...(assignableTo ? AssignableToSyntax.users(assignableTo) : []),
      ...(assignee ? [assignee] : []),
    ]),
    formSkills: chosen(assignableTo ? AssignableToSyntax.skills(assignableTo) : []),
    ...(customer && { formCustomer: customer }),
  };
  return { ...begun, begun, ...(edited && { edited }), searchOpen: false };
};

/** Without a choice that is only being made. */
const written = ({ name, due, description, files, ...chosen }: TaskFormContent) => ({
  name,
  due,
  description,
  files,
  assignees: chosen.formAssignees.value,
  skills: chosen.formSkills.value,
  customer: chosen.formCustomer?.id,
});

type Part = keyof ReturnType<typeof written>;

/** The parts that the user has changed. */
const changes = (form: TaskFormState): ReadonlySet<Part> => {
  const [now, before] = [written(form), written(form.begun)];
  return new Set((Object.keys(now) as Part[]).filter((part) => !Equal.equals(now[part], before[part])));
};

/** Whether something would be lost with it. */
export const isChanged = (form: TaskFormState): boolean => form.progress !== 'Saved' && changes(form).size > 0;

interface Writer {
  readonly taskId: TaskId;
  readonly userId: UserId;
  readonly addressBookId: AddressBookId;
  /** Who has left the company is not seen among the chosen ones, and does not count. */
  readonly users: ReadonlyMap<UserId, unknown>;
}

/** The task that the form describes. Of an edited one everything stays that the user has not changed. */
export const finishedTask = (form: TaskFormState, { taskId, userId, addressBookId, users }: Writer): ClientUserTask => {
  const { edited, name, due, description, formCustomer } = form;
  const changed = changes(form);
  const isNew = (part: Part) => !edited || changed.has(part);

  const assignees = new Set([...form.formAssignees.value].filter((id) => users.has(id)));
  const [assignee, ...others] = assignees;
  const before = edited?.assignableTo;
  const newTask: ClientUserTask = {
    ...bareTask,
    id: taskId,
    label: '',
    due: { due },
    tpe: { __tpe: 'CommonTask', requireConfirm: false, endOfDay: isEndOfDay(due) },
  };
  return change(edited ?? newTask, {
    label: name,
    due: { ...edited?.due, due },
    files: form.files.map(({ content }) => content),
    ...(isNew('description') && {
      message: description === '' ? undefined : { isPrivate: false, ...edited?.message, content: description },
    }),
    ...(isNew('customer') && {
      owner: {
        __tpe: 'UserRequestOwner',
        userId: (edited && TaskRequestOwnerSyntax.userId(edited.owner)) ?? userId,
        ...(formCustomer && { contact: [addressBookId, formCustomer.id] }),
      },
    }),
    ...(isNew('assignees') && {
      assignee: assignee && others.length === 0 ? { __tpe: 'Assigned', userId: assignee } : { __tpe: 'UnAssigned' },
    }),
    ...((isNew('assignees') || isNew('skills')) && {
      assignableTo: AssignableToSyntax.fromParts(
        isNew('assignees') ? assignees : new Set(before && AssignableToSyntax.users(before)),
        form.formSkills.value,
        new Set(before && AssignableToSyntax.teams(before)),
      ),
    }),
  });
};

type Files = ClientUserTask['files'];

/** An edited task with the files that others have added to it since the form opened. */
export const withOthersFiles = (before: ClientUserTask, after: ClientUserTask, now: ClientUserTask): ClientUserTask => {
  if (Equal.equals(before.files, after.files)) return after;
  const idsOf = (files: Files) => new Set(files.map(({ fileId }) => fileId));
  const [had, kept] = [idsOf(before.files), idsOf(after.files)];
  const added = after.files.filter(({ fileId }) => !had.has(fileId));
  /** Sent before, but never answered. */
  const isOurs = (file: Files[number]) =>
    added.some(({ fileName, size }) => fileName === file.fileName && size === file.size);
  const stayed = now.files.filter((file) => (had.has(file.fileId) ? kept.has(file.fileId) : !isOurs(file)));
  return { ...after, files: [...stayed, ...added] };
};

/** Whether a task shows what was sent for it. The service gives new files ids of its own. */
export const isStored = (
  updates: readonly ClientTaskUpdate[],
  sent: ClientUserTask,
  now: ClientUserTask,
  addressBookId: AddressBookId,
): boolean => {
  const files = sent.files.map((file, index) => ({ ...file, fileId: now.files[index]?.fileId ?? file.fileId }));
  const missing = new Set(diffTask(now, { ...sent, files }, addressBookId).map(({ __tpe }) => __tpe));
  return !updates.some(({ __tpe }) => missing.has(__tpe));
};
