import type { Contact } from '../messages/contact/Contact';
import type { ClientFileContent } from '../messages/shared/ClientMessageContent';
import type { SkillId, UserId } from '../messages/shared/Ids';
import type { ClientUserTask } from '../messages/task/ClientUserTask';
import type { PickedFile } from '../platform/PickedFile';
import type { Editable } from './Editable';

/** A file of the task. The service has it already, or it was picked on this phone. */
export interface FormFile {
  readonly content: ClientFileContent;
  readonly picked?: PickedFile;
}

/** What the user types and chooses. */
export interface TaskFormContent {
  readonly name: string;
  /** The last millisecond of its day while no time is chosen. */
  readonly due: number;
  readonly description: string;
  readonly files: readonly FormFile[];
  readonly formAssignees: Editable<ReadonlySet<UserId>>;
  readonly formSkills: Editable<ReadonlySet<SkillId>>;
  readonly formCustomer?: Contact;
}

/** A form in which a task is made or changed. */
export interface TaskFormState extends TaskFormContent {
  /** With what the form opened. */
  readonly begun: TaskFormContent;
  /** The task as it was then, unless it is a new one. */
  readonly edited?: ClientUserTask;
  readonly progress?: 'Saving' | 'Saved';
  /** As it was first sent, if that has failed: the service may have it all the same. */
  readonly tried?: ClientUserTask;
  /** The search in the selector of assignees. */
  readonly searchText?: string;
  readonly searchOpen: boolean;
}
