import { array, optional, record, type Type, text } from '../core/Codec';
import { id } from '../core/Id';
import { more, type Pages } from '../core/Pages';
import { WorkspaceId } from '../messages/shared/Ids';
import type { TaskComment } from '../services/api/TaskRouting';

/** A text that is on its way to its task, or one that did not arrive. */
const Written = record('Written', { id, text, workspaceId: optional(WorkspaceId) });
export type Written = Type<typeof Written>;

/** What the user has written about a task. */
export const WrittenComments = record('WrittenComments', {
  /** On its way. The oldest first. */
  sending: array(Written),
  draft: text,
  /** Waits until the input takes it back. */
  returned: optional(Written),
});

/** The comments of an open task, and what the user has written there. */
export interface CommentsState extends Type<typeof WrittenComments> {
  /** The oldest first. */
  readonly comments: readonly TaskComment[];
  /** How much there is of the older ones. */
  readonly pages: Pages;
}
export const noComments: CommentsState = { comments: [], pages: more, sending: [], draft: '' };
