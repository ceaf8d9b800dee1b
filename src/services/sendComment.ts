import { type Id, timestampMillis } from '../core/Id';
import { insist, isAnswered } from '../core/untilAnswered';
import { detached } from '../core/work';
import { Effect, Equal, Ref } from '../effect';
import type { ClientMessageContent } from '../messages/shared/ClientMessageContent';
import type { TaskId, WorkspaceId } from '../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../messages/shared/TaskRequestOwnerSyntax';
import type { TaskRouting } from './api/TaskRouting';
import type { LoggedUserRef } from './LoggedUser';

/** What came after it was written. */
const newest = 20;

/**
 * Brings a comment to its task. Without an answer it may have arrived, so it is sent until there is one: under the same id
 * it arrives only once. A refusal may be that of a repeat, so it only counts if the comment is not there.
 */
export const makeSendComment =
  ({ addComment, commentHistory }: Pick<TaskRouting, 'addComment' | 'commentHistory'>, loggedUser: LoggedUserRef) =>
  (
    workspaceId: WorkspaceId | undefined,
    taskId: TaskId,
    content: ClientMessageContent,
    localId: Id,
    isAnswer = isAnswered,
  ) => {
    const isThere = Effect.gen(function* () {
      const { user } = yield* Ref.get(loggedUser);
      const page = yield* commentHistory(workspaceId, taskId, undefined, newest);
      return page.some(
        ({ commentId, by, ...comment }) =>
          TaskRequestOwnerSyntax.userId(by) === user &&
          Equal.equals(comment.content, content) &&
          timestampMillis(commentId) >= timestampMillis(localId),
      );
    });
    const request = detached(addComment(workspaceId, taskId, [content, localId]));
    return Effect.catch(insist(request, 'Unable to send a comment', isAnswer), (refusal) =>
      Effect.flatMap(
        Effect.orElseSucceed(insist(isThere, 'Unable to look for a comment'), () => false),
        (arrived) => (arrived ? Effect.void : Effect.fail(refusal)),
      ),
    );
  };
export type SendComment = ReturnType<typeof makeSendComment>;
