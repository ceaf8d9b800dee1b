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

/** A file of the task. `picked` is set only for files that were added in this form. */
const FormFile = record('FormFile', { content: ClientFileContent, picked: optional(pickedFile) });

const editable = <A>(choice: Codec<A>): Codec<Editable<A>> =>
  record('Editable', { value: choice, edit: optional(choice) }) as Codec<Editable<A>>;

/** The content that the user can edit. */
const TaskFormContent = record('TaskFormContent', {
  name: text,
  /** The last millisecond of the day means that no time is chosen. */
  due: instant,
  description: text,
  files: array(FormFile),
  formAssignees: editable(set(UserId)),
  formSkills: editable(set(SkillId)),
  formCustomer: optional(Contact),
});
export type TaskFormContent = Type<typeof TaskFormContent>;

/** A form in which the user creates or edits a task. */
export const TaskFormState = record('TaskFormState', {
  ...TaskFormContent.fields,
  /** The initial content, to detect changes. */
  begun: TaskFormContent,
  /** The edited task as it was when the form opened. Absent for a new task. */
  edited: optional(ClientUserTask),
  progress: optional(enumeration('Progress', 'Saving', 'Saved')),
  /** The versions sent to the service so far. It may have stored any of them, even though the requests failed. */
  tried: optional(array(ClientUserTask)),
  /**
   * The edited task as it was before the first attempt to save it, or a colleague's newer version if the user has been told
   * of it.
   */
  beforeTried: optional(ClientUserTask),
  /** The search text of the assignee picker. */
  searchText: optional(text),
  searchOpen: boolean,
});
export type TaskFormState = Type<typeof TaskFormState>;
