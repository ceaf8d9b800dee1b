import { StyleSheet } from 'react-native';
import { type Id, timestampMillis } from '../../core/Id';
import type { ClientFileContent, ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import type { UserId } from '../../messages/shared/Ids';
import type { TaskRequestOwner } from '../../messages/shared/TaskRequestOwner';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { UserInfo } from '../../messages/user/UserInfo';
import { AuthoredBox } from '../../ui/components/AuthoredBox';
import { Avatar } from '../../ui/components/Avatar';
import { FileLinks, getFileLabel } from '../../ui/components/files/FileLinks';
import { getUserDisplayName } from '../../ui/components/getUserDisplayName';
import { UnsentMessageActions } from '../../ui/components/message/Message';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Hyperlink } from '../../ui/native/Hyperlink';
import { Colors } from '../../ui/style/Colors';
import { FontSize } from '../../ui/style/FontSize';

export interface TaskCommentItem {
  /** The id contains the time at which the comment was written. */
  readonly commentId: Id;
  readonly by: TaskRequestOwner;
  readonly content: ClientMessageContent;
  /** The signed-in user. */
  readonly userId: UserId;
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly hasAvatar: boolean;
  readonly sending?: true;
}
export type TaskCommentItemEvent =
  | { readonly __tpe: 'FileSelected'; readonly file: ClientFileContent }
  /** The user withdraws a comment that is still being sent. */
  | { readonly __tpe: 'TakenBack'; readonly id: Id };

/** The author and text of a new comment, for screen readers. Empty for the user's own comments. */
export const getSpokenComment = ({ by, content, userId, users }: TaskCommentItem) => {
  const author = TaskRequestOwnerSyntax.userId(by);
  const what = content.__tpe === 'ClientTextContent' ? content.content : getFileLabel(content);
  return author === userId ? [] : [getUserDisplayName(users, userId, author), what];
};

/** A comment on a task, which consists of either text or a file. */
export const TaskCommentItem = PropsAndSignal<TaskCommentItem, TaskCommentItemEvent>()({
  displayName: 'TaskCommentItem',
  render: ({ props: { commentId, by, content, userId, users, hasAvatar, sending }, send }) => {
    const author = TaskRequestOwnerSyntax.userId(by);
    return (
      <AuthoredBox
        name={getUserDisplayName(users, userId, author)}
        at={timestampMillis(commentId)}
        sending={sending}
        picture={author && <Avatar userId={author} hasImage={hasAvatar} />}
      >
        {content.__tpe === 'ClientTextContent' ? (
          <Hyperlink selectable style={styles.text}>
            {content.content}
          </Hyperlink>
        ) : (
          <FileLinks files={[content]} signal={(file) => send({ __tpe: 'FileSelected', file })} />
        )}
        {sending && (
          <UnsentMessageActions
            key={commentId}
            sending
            actions={['Remove']}
            onPress={() => send({ __tpe: 'TakenBack', id: commentId })}
          />
        )}
      </AuthoredBox>
    );
  },
});

const styles = StyleSheet.create({
  text: { color: Colors.grayBlack, fontSize: FontSize.size15 },
});
