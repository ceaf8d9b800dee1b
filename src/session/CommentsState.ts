import { more, type Pages } from '../core/Pages';
import type { TaskComment } from '../services/api/TaskRouting';

/** A text that is on its way, or one that did not arrive. */
export interface Written {
  readonly id: string;
  readonly text: string;
}

/** The comments of an open task, and what the user has written there. */
export interface CommentsState {
  /** The oldest first. */
  readonly comments: readonly TaskComment[];
  /** How much there is of the older ones. */
  readonly pages: Pages;
  /** Own comments on their way, the name of the file for one that is a file. The oldest first. */
  readonly sending: readonly Written[];
  readonly draft: string;
  /** Waits until the input takes it back. */
  readonly returned?: Written;
}
export const noComments: CommentsState = { comments: [], pages: more, sending: [], draft: '' };
