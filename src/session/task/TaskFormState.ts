import {
  array,
  boolean,
  type Codec,
  enumeration,
  instant,
  optional,
  record,
  set,
  type Type,
  text,
} from '../../core/Codec';
import { Contact } from '../../messages/contact/Contact';
import { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import { SkillId, UserId } from '../../messages/shared/Ids';
import { ClientUserTask } from '../../messages/task/ClientUserTask';
import { pickedFile } from '../../services/files/OutgoingFiles';
import type { Editable } from '../Editable';

/** A file of the task. The service has it already, or it was picked on this phone. */
const FormFile = record('FormFile', { content: ClientFileContent, picked: optional(pickedFile) });

const editable = <A>(choice: Codec<A>): Codec<Editable<A>> =>
  record('Editable', { value: choice, edit: optional(choice) }) as Codec<Editable<A>>;

/** What the user types and chooses. */
const TaskFormContent = record('TaskFormContent', {
  name: text,
  /** The last millisecond of its day while no time is chosen. */
  due: instant,
  description: text,
  files: array(FormFile),
  formAssignees: editable(set(UserId)),
  formSkills: editable(set(SkillId)),
  formCustomer: optional(Contact),
});
export type TaskFormContent = Type<typeof TaskFormContent>;

/** A form in which a task is made or changed. */
export const TaskFormState = record('TaskFormState', {
  ...TaskFormContent.fields,
  /** With what the form opened. */
  begun: TaskFormContent,
  /** The task as it was then, unless it is a new one. */
  edited: optional(ClientUserTask),
  progress: optional(enumeration('Progress', 'Saving', 'Saved')),
  /** As it was first sent: the service may have it, even if that has failed. */
  tried: optional(ClientUserTask),
  /** The search in the selector of assignees. */
  searchText: optional(text),
  searchOpen: boolean,
});
export type TaskFormState = Type<typeof TaskFormState>;
