import { array, optional, record, text } from '../../core/Codec';
import { id } from '../../core/Id';
import { emptyTail, type Tail } from '../../core/Tail';
import { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import { WorkspaceId } from '../../messages/shared/Ids';
import type { TaskComment } from '../../services/api/TaskRouting';
import { type Copy, nothingWritten, orFormer, type Written, writtenFields } from '../../services/outbox/Written';
import * as WrittenSyntax from '../../services/outbox/WrittenSyntax';

/** The latest comments of a task, and the user's draft and unsent comments. */
export interface CommentsState extends Tail<TaskComment>, Written<ClientMessageContent> {}
export const noComments: CommentsState = { ...nothingWritten, ...emptyTail };

const Sending = record('Sending', { id, text, workspaceId: optional(WorkspaceId) });
/** The format in which earlier releases saved drafts and unsent comments. */
const FormerComments = record('FormerComments', {
  sending: array(Sending),
  draft: text,
  returned: optional(Sending),
});
const copyOf = ({ text, ...copy }: (typeof Sending)['Type']): Copy<ClientMessageContent> => ({
  ...copy,
  content: WrittenSyntax.messageOf(text),
});

/** The draft and unsent comments of a task, as saved on the device. */
export const WrittenComments = orFormer<Written<ClientMessageContent>, (typeof FormerComments)['Type']>(
  record('WrittenComments', writtenFields(ClientMessageContent)),
  FormerComments,
  ({ sending, draft, returned }) => ({
    pending: sending.map(copyOf),
    draft,
    takenBack: returned ? [copyOf(returned)] : [],
  }),
);
