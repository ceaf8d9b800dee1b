import { type Changes, change } from '../../core/change';
import { endOfDay, isEndOfDay } from '../../core/DateTimeUtil';
import { isDeepEqual } from '../../core/isDeepEqual';
import type { Contact } from '../../messages/contact/Contact';
import type { AssignableTo } from '../../messages/shared/AssignableTo';
import * as AssignableToSyntax from '../../messages/shared/AssignableToSyntax';
import type { AddressBookId, TaskId, UserId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { ClientTaskUpdate } from '../../messages/task/ClientTaskUpdate';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as TaskAssigneeSyntax from '../../messages/task/TaskAssigneeSyntax';
import { diffTask, type EditedTask } from '../../messages/task/TaskUtil';
import { taskDefaults } from '../../messages/task/taskDefaults';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import type { TaskFormContent, TaskFormState } from './TaskFormState';

interface FormOptions {
  readonly now: number;
  /** The task to edit. Absent for a new task. */
  readonly edited?: ClientUserTask | undefined;
  /** The task that the new one follows up, if known. */
  readonly followed?: ClientUserTask | undefined;
  /** When the new task is due. By default, today. */
  readonly due?: number | undefined;
  /** The customer of the edited task, or of the task that is followed up. */
  readonly customer?: Contact | undefined;
}

const splitAssignableTo = (assignableTo: AssignableTo | undefined) => ({
  users: new Set(assignableTo && AssignableToSyntax.users(assignableTo)),
  skills: new Set(assignableTo && AssignableToSyntax.skills(assignableTo)),
  teams: new Set(assignableTo && AssignableToSyntax.teams(assignableTo)),
});

/** Creates the form for a new or an edited task. A follow-up has the previous task's assignees, skills and customer. */
export const makeForm = ({ now, edited, followed, due, customer }: FormOptions): TaskFormState => {
  const task = edited ?? followed;
  const { users, skills } = splitAssignableTo(task?.assignableTo);
  const assignee = task && TaskAssigneeSyntax.assignedUser(task.assignee);
  const begun: TaskFormContent = {
    name: edited?.label ?? '',
    due: due ?? edited?.due.due ?? endOfDay(now),
    description: edited?.message?.content ?? '',
    files: (edited?.files ?? []).map((content) => ({ content })),
    formAssignees: { value: assignee ? users.add(assignee) : users },
    formSkills: { value: skills },
    ...(customer && { formCustomer: customer }),
  };
  return { ...begun, begun, ...(edited && { edited }), searchOpen: false };
};

interface TaskContext {
  readonly taskId: TaskId;
  readonly userId: UserId;
  readonly addressBookId: AddressBookId;
  /**
   * The company's current users. When the user changes the assignees, those who have left the company are removed too,
   * because the form does not show them. Undefined until the users are loaded.
   */
  readonly users: ReadonlyMap<UserId, unknown> | undefined;
}

type Field<Own> = readonly [
  /** The value to compare when looking for changes. Leaves out choices that are not confirmed yet. */
  toComparable: (form: Own) => unknown,
  /** The changes that the field makes to the task. */
  toTaskChanges: (form: Own, task: ClientUserTask, context: TaskContext) => Changes<EditedTask>,
];
const fields: { readonly [K in keyof TaskFormContent]-?: Field<Pick<TaskFormContent, K>> } = {
  name: [({ name }) => name, ({ name }) => ({ label: name })],
  due: [({ due }) => due, ({ due }, task) => ({ due: { ...task.due, due } })],
  description: [
    ({ description }) => description,
    ({ description: content }, { message }) => ({
      message: content === '' ? undefined : { isPrivate: false, ...message, content },
    }),
  ],
  files: [({ files }) => files, ({ files }) => ({ files: files.map(({ content }) => content) })],
  formAssignees: [
    ({ formAssignees }) => formAssignees.value,
    ({ formAssignees }, { assignableTo }, { users }) => {
      const assignees = new Set([...formAssignees.value].filter((id) => users?.has(id) ?? true));
      const { skills, teams } = splitAssignableTo(assignableTo);
      const [assignee, ...others] = assignees;
      return {
        assignee: assignee && others.length === 0 ? { __tpe: 'Assigned', userId: assignee } : { __tpe: 'UnAssigned' },
        assignableTo: AssignableToSyntax.fromParts(assignees, skills, teams),
      };
    },
  ],
  formSkills: [
    ({ formSkills }) => formSkills.value,
    ({ formSkills }, { assignableTo }) => {
      const { users, teams } = splitAssignableTo(assignableTo);
      return { assignableTo: AssignableToSyntax.fromParts(users, formSkills.value, teams) };
    },
  ],
  formCustomer: [
    ({ formCustomer }) => formCustomer?.id,
    ({ formCustomer }, { owner }, { userId, addressBookId }) => ({
      owner: {
        __tpe: 'UserRequestOwner',
        userId: TaskRequestOwnerSyntax.userId(owner) ?? userId,
        ...(formCustomer && { contact: [addressBookId, formCustomer.id] }),
      },
    }),
  ],
};

/** The fields that the user has changed since the form opened. */
const findChangedFields = (form: TaskFormState) =>
  Object.values(fields).filter(([toComparable]) => !isDeepEqual(toComparable(form), toComparable(form.begun)));

/** Whether the form contains changes that have not been saved yet. */
export const hasUnsavedChanges = (form: TaskFormState): boolean =>
  form.progress !== 'Saved' && findChangedFields(form).length > 0;

/** Converts the form to a task. An edited task keeps all fields that the user has not changed. */
export const toTask = (form: TaskFormState, context: TaskContext): ClientUserTask => {
  const { edited, due } = form;
  const newTask: ClientUserTask = {
    ...taskDefaults,
    id: context.taskId,
    label: '',
    due: { due },
    tpe: { __tpe: 'CommonTask', requireConfirm: false, endOfDay: isEndOfDay(due) },
  };
  return (edited ? findChangedFields(form) : Object.values(fields)).reduce(
    (task, [, toTaskChanges]) => change(task, toTaskChanges(form, task, context)),
    edited ?? newTask,
  );
};

type Files = ClientUserTask['files'];

/**
 * Merges the files of an edited task with those that others have added since the form opened. `tried` are the versions
 * that earlier requests may have stored.
 */
export const mergeFilesOfOthers = (
  before: ClientUserTask,
  after: ClientUserTask,
  now: ClientUserTask,
  tried: readonly ClientUserTask[] = [],
): ClientUserTask => {
  const versions = [...tried, after];
  if (versions.every(({ files }) => isDeepEqual(before.files, files))) return after;
  const idsOf = (files: Files) => new Set(files.map(({ fileId }) => fileId));
  const [had, kept] = [idsOf(before.files), idsOf(after.files)];
  const findAdded = ({ files }: ClientUserTask) => files.filter(({ fileId }) => !had.has(fileId));
  /** Whether an earlier request, whose response was lost, has already stored this file as one of the added files. */
  const isOurs = (file: Files[number]) =>
    versions.flatMap(findAdded).some(({ fileName, size }) => fileName === file.fileName && size === file.size);
  const stayed = now.files.filter((file) => (had.has(file.fileId) ? kept.has(file.fileId) : !isOurs(file)));
  return { ...after, files: [...stayed, ...findAdded(after)] };
};

/** The kinds of updates by which two versions of a task differ. Ignores blanks, which the service may change. */
const findDifferences = (before: ClientUserTask, after: ClientUserTask, addressBookId: AddressBookId) => {
  const normalise = (task: ClientUserTask): ClientUserTask => {
    const content = UnsentMessagesSyntax.normaliseBlanks(task.message?.content ?? '');
    return change(task, {
      label: UnsentMessagesSyntax.normaliseBlanks(task.label),
      message: task.message && content !== '' ? { ...task.message, content } : undefined,
    });
  };
  return new Set(diffTask(normalise(before), normalise(after), addressBookId).map(({ __tpe }) => __tpe));
};

/** The updates that turn every version of the task that the service may have stored into `after`. */
export const findUpdates = (
  { edited, tried = [] }: TaskFormState,
  after: ClientUserTask,
  addressBookId: AddressBookId,
): readonly ClientTaskUpdate[] => {
  const versions = edited ? [edited, ...tried] : tried;
  const updates = versions.flatMap((before) => diffTask(before, after, addressBookId));
  return [...new Map(updates.map((update) => [update.__tpe, update])).values()];
};

/**
 * Whether a colleague has changed a field of these updates since the user last submitted the form. In such a field, `now`
 * differs from all `versions`: the task before that submission, those that the app has sent, and the one to send. Files are
 * merged instead.
 */
export const isOvertaken = (
  updates: readonly ClientTaskUpdate[],
  versions: readonly ClientUserTask[],
  now: ClientUserTask,
  addressBookId: AddressBookId,
): boolean => {
  const differences = versions.map((version) => findDifferences(version, now, addressBookId));
  return updates.some(({ __tpe }) => __tpe !== 'UpdateFiles' && differences.every((kinds) => kinds.has(__tpe)));
};

/** Whether the service has stored the sent updates. Ignores the ids of files, because the service assigns new ones. */
export const isEditStored = (
  updates: readonly ClientTaskUpdate[],
  sent: ClientUserTask,
  now: ClientUserTask,
  addressBookId: AddressBookId,
): boolean => {
  const files = sent.files.map((file, index) => ({ ...file, fileId: now.files[index]?.fileId ?? file.fileId }));
  const missing = findDifferences(now, { ...sent, files }, addressBookId);
  return !updates.some(({ __tpe }) => missing.has(__tpe));
};
