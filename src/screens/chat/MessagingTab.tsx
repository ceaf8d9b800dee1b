import { StyleSheet, Text, View } from 'react-native';
import { filterEntries } from '../../core/change';
import type { Id } from '../../core/Id';
import { Effect } from '../../effect';
import type { RoomId } from '../../messages/messaging/RoomId';
import * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import type { UserId } from '../../messages/shared/Ids';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { chatAttachment } from '../../services/files/DownloadFileRequest';
import type { OutgoingUpload } from '../../services/files/OutgoingFiles';
import type { Route } from '../../services/navigation/Route';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import type { ChatState } from '../../session/chat/ChatState';
import * as MessagingStateSyntax from '../../session/chat/MessagingStateSyntax';
import { FileUploadIndicator } from '../../ui/components/files/FileUploadIndicator';
import { openFile } from '../../ui/components/files/openFile';
import { ClosedInput } from '../../ui/components/message/ClosedInput';
import { ResizableInput, type ResizableInputEvent } from '../../ui/components/message/ResizableInput';
import { connectScreen, PropsAndSignal } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { RoomHeader, UserHeader } from './ChatHeaders';
import { MessageList, type MessageListEvent } from './MessageList';
import type { ShownChat } from './messageRows';
import { pickAndSendPicture } from './pickAndSendPicture';

interface MessagingTab extends ShownChat, Pick<ChatState, 'pages' | 'draft' | 'sendCount'> {
  /** The picture that is being uploaded to this chat. */
  readonly upload?: FileUploadIndicator & Pick<OutgoingUpload, 'id'>;
  /** The names of the users who are typing now. */
  readonly typingNames: readonly string[];
  /** False in a private chat with a user who has left the company. */
  readonly canWrite: boolean;
}
type MessagingTabEvent =
  MessageListEvent | ResizableInputEvent | { readonly __tpe: 'UploadCancelled'; readonly uploadId: Id };

/** Shows who is typing, such as "Eva Malá + 2 are typing ...". */
const TypingLine = ({ names: [first, ...others] }: { readonly names: readonly string[] }) => {
  const { areTyping, isTyping } = Labels.chat;
  return (
    <Text style={styles.typing}>
      {others.length > 0 ? `${first} + ${others.length}${areTyping}` : `${first}${isTyping}`}
    </Text>
  );
};

/** A chat with a colleague or in a group room. */
const MessagingTab = PropsAndSignal<MessagingTab, MessagingTabEvent>()({
  displayName: 'MessagingTab',
  render: ({ props: { typingNames, draft, upload, canWrite, ...list }, send }) => (
    <View style={Container.screenGray}>
      <MessageList {...list} signal={send} />
      {typingNames.length > 0 && <TypingLine names={typingNames} />}
      {upload && <FileUploadIndicator {...upload} signal={({ __tpe }) => send({ __tpe, uploadId: upload.id })} />}
      {canWrite ? (
        <ResizableInput
          placeholder={Labels.chat.sendReply}
          sendLabel={Labels.chat.send}
          attachEnabled={!upload}
          draft={draft}
          sendTyping
          signal={send}
        />
      ) : (
        <ClosedInput
          reason={Labels.chat.colleagueGone}
          unsentDraft={draft}
          onRemove={() => send({ __tpe: 'DraftChanged', text: '' })}
        />
      )}
    </View>
  ),
});

/** The id of the chat that a route opens. In a private chat, `from` is always the signed-in user. */
const toRoomId = (route: Route<'UserSingle' | 'GroupSingle'>, me: UserId): RoomId =>
  route.__tpe === 'UserSingle'
    ? { __tpe: 'UserPrivateRoom', from: me, to: route.userId }
    : { __tpe: 'SubscribedRoom', room: route.roomId };

export const messagingTab: ScreenDefinition<'UserSingle' | 'GroupSingle'> = {
  prepare: (route, { chats, userId }) => chats.open(toRoomId(route, userId)),
  screen: connectScreen(
    MessagingTab,
    (route, { messaging, outgoingFiles, userAuxTeam: { users, usersLoaded } }, currentUserId) => {
      const room = toRoomId(route, currentUserId);
      const id = RoomIdSyntax.toChatId(room, currentUserId);
      const { items, pages, pending, draft, sendCount = 0 } = messaging.chats.get(id)!;
      const picture = outgoingFiles.find((file) => file.room && RoomIdSyntax.toChatId(file.room, currentUserId) === id);
      const isInChat = (id: UserId) => !RoomIdSyntax.isPrivate(room) || id === room.to;
      const readMarks = RoomIdSyntax.isPrivate(room)
        ? filterEntries(messaging.privateReads, (_, id) => isInChat(id))
        : messaging.roomReads.get(room.room);
      const typists = MessagingStateSyntax.findTypingUsers(messaging, room);
      return {
        currentUserId,
        room,
        items,
        pages,
        pending: pending.filter(({ hiddenBy }) => !hiddenBy),
        draft,
        sendCount,
        users,
        readMarks: readMarks ?? new Map(),
        ...(picture?.progress.__tpe === 'Uploading' && {
          upload: { ...picture.progress, id: picture.id, fileName: picture.fileName },
        }),
        typingNames: [...users.values()]
          .filter(({ id }) => typists.has(id) && isInChat(id))
          .map(UserInfoSyntax.fullName),
        canWrite: !RoomIdSyntax.isPrivate(room) || !usersLoaded || users.has(room.to),
      };
    },
    (route, session) => {
      const { chats, state, userId } = session;
      const room = toRoomId(route, userId);
      const chatNow = Effect.map(
        state.get,
        ({ messaging }) => messaging.chats.get(RoomIdSyntax.toChatId(room, userId))!,
      );

      return (event) => {
        switch (event.__tpe) {
          case 'EndReached':
            return chats.loadOlder(room);
          case 'Seen':
            return chats.markRead(room, event.message);
          case 'SendAgain':
            return chats.change(room, (chat) => UnsentMessagesSyntax.sendAgain(chat, event.message));
          case 'Remove':
            return chats.change(room, (chat) => UnsentMessagesSyntax.withdrawMessage(chat, event.message));
          case 'OpenFile':
            return Effect.flatMap(chatNow, ({ items }) => {
              const message = items.find(({ id }) => id === event.message);
              return message?.content.__tpe === 'ClientFileContent'
                ? openFile(session, chatAttachment(room, message.id, message.content))
                : Effect.void;
            });
          case 'UploadCancelled':
            return session.runtime.outgoingFiles.remove(event.uploadId);
          case 'Pressed':
            return Effect.void;
          case 'InitTyping':
            return chats.reportTyping(room);
          case 'PressedSend':
            return chats.sendDraft(room, event.text);
          case 'OpenDocumentDialog':
            return pickAndSendPicture(session, room);
          case 'DraftChanged':
            return chats.change(room, (chat) => UnsentMessagesSyntax.updateDraft(chat, event.text));
        }
      };
    },
  ),
  header: (route) => (route.__tpe === 'UserSingle' ? <UserHeader {...route} /> : <RoomHeader {...route} />),
  noticeTop: 0,
};

const styles = StyleSheet.create({
  typing: { paddingHorizontal: Dimensions.standard, paddingVertical: Dimensions.space4, color: Colors.grayDark },
});
