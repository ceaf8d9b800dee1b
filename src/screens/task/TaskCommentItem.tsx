import { StyleSheet, Text, View } from 'react-native';
import { type Id, timestampMillis } from '../../core/Id';
import type { ClientFileContent, ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import type { UserId } from '../../messages/shared/Ids';
import type { TaskRequestOwner } from '../../messages/shared/TaskRequestOwner';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { UserInfo } from '../../messages/user/UserInfo';
import { AuthorLine } from '../../ui/components/AuthorLine';
import { Avatar } from '../../ui/components/Avatar';
import { userName } from '../../ui/components/userName';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Hyperlink } from '../../ui/native/Hyperlink';
import { QvLoader } from '../../ui/native/QvLoader';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';

export interface TaskCommentItem {
  /** Also tells when it was written. */
  readonly commentId: Id;
  readonly by: TaskRequestOwner;
  readonly content: ClientMessageContent;
  /** The signed-in user. */
  readonly userId: UserId;
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly hasAvatar: boolean;
  /** It is still on its way. */
  readonly sending?: true;
}
export interface TaskCommentItemSelectFile {
  readonly file: ClientFileContent;
}

/** What somebody said about a task, or a file that they added. */
export const TaskCommentItem = PropsAndSignal<TaskCommentItem, TaskCommentItemSelectFile>()({
  displayName: 'TaskCommentItem',
  render: ({ props: { commentId, by, content, userId, users, hasAvatar, sending }, send }) => {
    const author = TaskRequestOwnerSyntax.userId(by);
    return (
      <View style={[Container.userCreated.container, styles.comment]}>
        <AuthorLine name={userName(users, userId, author)} at={timestampMillis(commentId)} sending={sending}>
          {author && <Avatar userId={author} hasImage={hasAvatar} />}
        </AuthorLine>
        <View style={Container.userCreated.box}>
          {content.__tpe === 'ClientTextContent' ? (
            <Hyperlink selectable style={styles.text}>
              {content.content}
            </Hyperlink>
          ) : (
            <TouchableOpacity oneAtATime onPress={() => send({ file: content })} style={styles.file}>
              {(busy) => (
                <>
                  <Text style={styles.fileName}>{content.fileName}</Text>
                  {busy && <QvLoader {...QvLoader.small} />}
                </>
              )}
            </TouchableOpacity>
          )}
        </View>
      </View>
    );
  },
});

const styles = StyleSheet.create({
  comment: { paddingHorizontal: Dimensions.standard },
  text: { color: Colors.grayBlack, fontSize: FontSize.size15 },
  file: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Dimensions.space8,
    minHeight: 44,
    margin: -Dimensions.space8,
    padding: Dimensions.space8,
  },
  fileName: { color: Colors.blue, fontSize: FontSize.size15, flexShrink: 1 },
});
