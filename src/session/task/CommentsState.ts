import { array, optional, record, text } from '../../core/Codec';
import { id } from '../../core/Id';
import { emptyRecentList, type RecentList } from '../../core/RecentList';
import { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import { WorkspaceId } from '../../messages/shared/Ids';
import type { TaskComment } from '../../services/api/TaskRouting';
import {
  noUnsentMessages,
  type OutgoingMessage,
  type UnsentMessages,
  unsentMessageFields,
  withLegacyFormat,
} from '../../services/outbox/UnsentMessages';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';

/** The latest comments of a task, and the user's draft and unsent comments. */
export interface CommentsState extends RecentList<TaskComment>, UnsentMessages<ClientMessageContent> {}
export const emptyComments: CommentsState = { ...noUnsentMessages, ...emptyRecentList };

const Sending = record('Sending', { id, text, workspaceId: optional(WorkspaceId) });
/** The format in which earlier releases saved drafts and unsent comments. */
const FormerComments = record('FormerComments', {
  sending: array(Sending),
  draft: text,
  returned: optional(Sending),
});
const toOutgoingMessage = ({ text, ...copy }: (typeof Sending)['Type']): OutgoingMessage<ClientMessageContent> => ({
  ...copy,
  content: UnsentMessagesSyntax.toTextContent(text),
});

/** The draft and unsent comments of a task, as saved on the device. */
export const WrittenComments = withLegacyFormat<UnsentMessages<ClientMessageContent>, (typeof FormerComments)['Type']>(
  record('WrittenComments', unsentMessageFields(ClientMessageContent)),
  FormerComments,
  ({ sending, draft, returned }) => ({
    pending: sending.map(toOutgoingMessage),
    draft,
    takenBack: returned ? [toOutgoingMessage(returned)] : [],
  }),
);
