import { StyleSheet, Text, View } from 'react-native';
import { type Id, timestampMillis } from '../../core/Id';
import type { ClientFileContent, ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import type { UserId } from '../../messages/shared/Ids';
import type { TaskRequestOwner } from '../../messages/shared/TaskRequestOwner';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { Avatar } from '../../ui/components/Avatar';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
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
    const user = author && users.get(author);
    const name = author === userId ? Labels.task.me : user && UserInfoSyntax.fullName(user);
    return (
      <View style={[Container.userCreated.container, styles.comment]}>
        <View style={[Container.userCreated.header, styles.header]}>
          <View style={styles.author}>
            {author && <Avatar userId={author} hasImage={hasAvatar} />}
            <Text numberOfLines={1} style={styles.name}>
              {name}
            </Text>
          </View>
          {sending ? (
            <QvLoader {...QvLoader.small} aria-label={Labels.chat.sending} />
          ) : (
            <Text numberOfLines={1} style={styles.time}>
              {Labels.dateTimeFormat.formatDate(timestampMillis(commentId), true)}
            </Text>
          )}
        </View>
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
  /** Large texts stand below each other. */
  header: { flexWrap: 'wrap', columnGap: Dimensions.space8 },
  author: { flexDirection: 'row', alignItems: 'center', flexShrink: 1 },
  name: { color: Colors.grayBlack, flexShrink: 1 },
  time: { color: Colors.grayDark, fontSize: FontSize.size13 },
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
