import type { Member } from '../../src/core/Codec';
import * as AssignableToSyntax from '../../src/messages/shared/AssignableToSyntax';
import * as HashTagSyntax from '../../src/messages/shared/HashTagSyntax';
import type { FileId } from '../../src/messages/shared/Ids';
import type { TaskRequestOwner } from '../../src/messages/shared/TaskRequestOwner';
import * as TaskRequestOwnerSyntax from '../../src/messages/shared/TaskRequestOwnerSyntax';
import type { ClientTaskUpdate } from '../../src/messages/task/ClientTaskUpdate';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import * as TaskAssigneeSyntax from '../../src/messages/task/TaskAssigneeSyntax';
import type { UserInfo } from '../../src/messages/user/UserInfo';
import type { Company } from '../company/company';
import { newId } from '../company/newId';
import { canSeeTask } from '../getVisibleTask';
import { getOrRefuse, refuse, requireText } from '../reply';

type Edits = {
  readonly [K in ClientTaskUpdate['__tpe']]: (
    task: ClientUserTask,
    update: Member<typeof ClientTaskUpdate, K>,
  ) => ClientUserTask;
};

const replaceCustomer = (
  owner: TaskRequestOwner,
  contact: Member<typeof ClientTaskUpdate, 'UpdateContact'>['contact'],
) => {
  if (owner.__tpe === 'UserRequestOwner') {
    return { __tpe: owner.__tpe, userId: owner.userId, ...(contact && { contact }) };
  }
  return contact
    ? ({ __tpe: 'ContactRequestOwner', abId: contact[0], contactId: contact[1] } as const)
    : ({ __tpe: 'Anonymous' } as const);
};

const without = <K extends 'message' | 'assignableTo' | 'result' | 'workspaceId'>(
  task: ClientUserTask,
  key: K,
): Omit<ClientUserTask, K> => {
  const { [key]: _, ...others } = task;
  return others;
};
const refuseServiceUpdate = () => refuse(400, 'Only the service itself may send this update');

const edits: Edits = {
  UpdateLabel: (task, { label }) => ({ ...task, label: requireText(label) }),
  UpdateTaskDue: (task, { due }) => ({ ...task, due }),
  UpdateTextContent: (task, { message }) => ({ ...without(task, 'message'), ...(message && { message }) }),
  UpdateContact: (task, { contact }) => ({ ...task, owner: replaceCustomer(task.owner, contact) }),
  UpdateAssignableTo: (task, { assignable }) => ({
    ...without(task, 'assignableTo'),
    ...(assignable && { assignableTo: assignable }),
  }),
  AssignTask: (task, { assignee }) => ({
    ...task,
    assignee: assignee ? { __tpe: 'Assigned', userId: assignee } : { __tpe: 'UnAssigned' },
  }),
  OfferTask: (task, { ownedBy }) => ({ ...task, assignee: { __tpe: 'Offered', by: ownedBy } }),
  CloseTask: (task, { result }) => ({ ...task, result: [Date.now(), result] }),
  ReopenTask: (task, { newDue }) => ({ ...without(task, 'result'), due: { ...task.due, due: newDue } }),
  AppendFiles: (task, { file }) => ({ ...task, files: [...task.files, ...file] }),
  UpdateFiles: (task, { files }) => ({ ...task, files }),
  UpdateFile: (task, { original, current }) => ({
    ...task,
    files: task.files.map((file) => (file.fileId === original.fileId ? current : file)),
  }),
  LinkTask: (task, { otherTask }) => ({ ...task, linked: new Set([...task.linked, otherTask]) }),
  UnlinkTask: (task, { otherTask }) => ({
    ...task,
    linked: new Set([...task.linked].filter((taskId) => taskId !== otherTask)),
  }),
  UpdateTaskHashTags: (task, { hashTags, append }) => ({
    ...task,
    hashTags: append ? [...task.hashTags, ...hashTags] : hashTags,
  }),
  RemoveTaskHashTags: (task, { hashTags }) => ({
    ...task,
    hashTags: task.hashTags.filter((hashTag) => !hashTags.has(HashTagSyntax.hashTagId(hashTag))),
  }),
  CallStatusProgress: refuseServiceUpdate,
  AppendCommunicationMessage: refuseServiceUpdate,
  UpdateRecording: refuseServiceUpdate,
  MissedCall: refuseServiceUpdate,
};

export const editTask = (task: ClientUserTask, update: ClientTaskUpdate): ClientUserTask =>
  (edits[update.__tpe] as (task: ClientUserTask, update: ClientTaskUpdate) => ClientUserTask)(task, update);

/**
 * Gives new ids to files that are new to the task and not uploaded yet. Returns the changed task, and the new ids by
 * file position. `before` is the task before an edit.
 */
export const assignFileIds = ({ files: stored }: Company, task: ClientUserTask, before?: ClientUserTask) => {
  const listed = new Set(before?.files.map(({ fileId }) => fileId));
  const expected = new Map<number, FileId>();
  const files = task.files.map((file, position) => {
    if (stored.has(file.fileId) || listed.has(file.fileId)) return file;
    const fileId: FileId = newId();
    expected.set(position, fileId);
    return { ...file, fileId };
  });
  return { expected, task: { ...task, files } };
};

/** Refuses a task with an unknown owner, customer or assignee, or one that is offered to an unknown user. */
export const requireKnown = ({ people, contacts }: Company, { assignee, owner, assignableTo }: ClientUserTask) => {
  const named = [TaskAssigneeSyntax.user(assignee), TaskRequestOwnerSyntax.userId(owner)];
  for (const userId of [...named, ...(assignableTo ? AssignableToSyntax.users(assignableTo) : [])]) {
    if (userId) getOrRefuse(people, userId, 'user');
  }
  const contactId = TaskRequestOwnerSyntax.contactId(owner);
  if (contactId) getOrRefuse(contacts, contactId, 'contact');
};

/**
 * Only members of a workspace see its tasks. Moves a task from its workspace to the whole company if the assignee, or a
 * user to whom the task is offered, is not a member. For a skill or team, one member of the workspace is enough.
 */
export const makeVisibleToAssignees = ({ people }: Company, task: ClientUserTask): ClientUserTask => {
  const { assignee, assignableTo = { __tpe: 'EitherOf', options: new Set() } } = task;
  const named = [TaskAssigneeSyntax.assignedUser(assignee), ...AssignableToSyntax.users(assignableTo)];
  const audiences: readonly ((person: UserInfo) => boolean)[] = [
    ...named.map(
      (userId) =>
        ({ id }: UserInfo) =>
          id === userId,
    ),
    ...[...AssignableToSyntax.skills(assignableTo)].map(
      (skill) =>
        ({ skills }: UserInfo) =>
          skills.has(skill),
    ),
    ...[...AssignableToSyntax.teams(assignableTo)].map(
      (team) =>
        ({ memberOf }: UserInfo) =>
          memberOf.has(team),
    ),
  ];
  const isReached = audiences.every((is) => {
    const wanted = [...people.values()].filter(is);
    return wanted.length === 0 || wanted.some((person) => canSeeTask(person, task));
  });
  return isReached ? task : without(task, 'workspaceId');
};
