import { View } from 'react-native';
import { Effect } from '../../effect';
import type { AddressBookId, ContactId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import { findOpenContact } from '../../services/addressbook/ContactData';
import { messengerAttachment } from '../../services/files/DownloadFileRequest';
import * as MessengerStateSyntax from '../../services/messenger/MessengerStateSyntax';
import { toMessengerTask } from '../../services/messenger/toMessengerTask';
import type { Route } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import { findKnownTask } from '../../session/task/OpenTasks';
import { openFile } from '../../ui/components/files/openFile';
import type { ResizableInputV2Event } from '../../ui/components/message/ResizableInputV2';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { connectScreen, SourcedComponent } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { Container } from '../../ui/style/Container';
import { fileName } from './attachmentName';
import { ConversationInput } from './ConversationInput';
import { ConversationMessages, type ConversationMessagesEvent } from './ConversationMessages';
import { getConversationSource, markAllRead, runInConversation } from './conversation';
import type { RowOptions } from './conversationRows';

interface MessengerChatScreen extends Pick<RowOptions, 'taskId' | 'users' | 'currentUserId'> {
  readonly addressBookId: AddressBookId;
  readonly isTaskLoaded: boolean;
  readonly contactId?: ContactId | undefined;
}
type MessengerChatEvent =
  | ConversationMessagesEvent
  | ResizableInputV2Event
  | { readonly __tpe: 'TaskChanged'; readonly contactId: ContactId | undefined };

/** A messenger conversation with a customer, and the input for another message. */
const MessengerChatScreen = SourcedComponent<MessengerChatScreen, MessengerChatEvent>()({
  displayName: 'MessengerChatScreen',
  source: ({ addressBook }) => addressBook.source,
  onMount: ({ props: { isTaskLoaded, contactId }, send }) =>
    isTaskLoaded ? send({ __tpe: 'TaskChanged', contactId }) : Effect.void,
  // The task's own screen loads the messages and the customer, but not while it is covered.
  onReceiveProps: ({ props: { isTaskLoaded, contactId }, send }, before) =>
    isTaskLoaded === before.isTaskLoaded && contactId === before.contactId
      ? Effect.void
      : send({ __tpe: 'TaskChanged', contactId }),
  render: ({ props: { addressBookId, isTaskLoaded: _, contactId, ...props }, value, send }) => (
    <View style={Container.screenGray}>
      <ConversationMessages
        {...props}
        contact={value && contactId && findOpenContact(value, addressBookId, contactId)?.contact}
        signal={send}
      />
      <ConversationInput taskId={props.taskId} signal={send} />
    </View>
  ),
});

const openAttachment = (
  session: Session,
  { taskId }: Route<'MessengerChat'>,
  { message, fileId }: Extract<ConversationMessagesEvent, { __tpe: 'OpenFile' }>,
) =>
  Effect.gen(function* () {
    const { next } = yield* getConversationSource(session.runtime, taskId).subscribe;
    const groups = (yield* next)?.display.groups ?? [];
    const found = groups.flatMap(([, messages]) => messages).find(({ messageId }) => messageId === message);
    const data = [...(found?.attachments ?? [])].find((file) => file.fileId === fileId)?.data;
    const task = findKnownTask(session.state.now(), taskId);
    const chat = task && toMessengerTask(task);
    if (!found || !data || !chat) return;
    const file = { fileId, fileName: fileName(data, message), mimeType: data.mediaType, size: data.size };
    yield* openFile(session, messengerAttachment(chat.messengerChat.chatRoom, found.messageId, file));
  });

export const messengerChatScreen: ScreenDefinition<'MessengerChat'> = {
  screen: connectScreen(
    MessengerChatScreen,
    ({ taskId }, state, currentUserId) => {
      const task = findKnownTask(state, taskId);
      return {
        taskId,
        currentUserId,
        users: state.userAuxTeam.users,
        addressBookId: state.addressBook.addressBookId,
        isTaskLoaded: task !== undefined,
        contactId: task && TaskRequestOwnerSyntax.contactId(task.owner),
      };
    },
    (route, session) => (event) => {
      const { runtime, state } = session;
      const { taskId } = route;
      switch (event.__tpe) {
        case 'TaskChanged':
          return Effect.andThen(
            // If the app has only now loaded the task, its conversation is not open yet.
            runInConversation(session, taskId, () => Effect.void),
            event.contactId
              ? runtime.addressBook.openContact(state.now().addressBook.addressBookId, event.contactId)
              : Effect.void,
          );
        case 'EndReached':
          return runInConversation(session, taskId, ({ load }) => load);
        case 'MarkAllRead':
          return markAllRead(session, taskId);
        case 'ValueChanged':
          return runInConversation(session, taskId, ({ setInput }) => setInput(event.value));
        case 'Send':
          return runInConversation(session, taskId, ({ send }) => send);
        case 'SendAgain':
          return runInConversation(session, taskId, ({ sendAgain }) => sendAgain(event.message));
        case 'Remove':
          return runInConversation(session, taskId, ({ withdraw }) =>
            Effect.flatMap(withdraw(event.message), (fits) =>
              fits
                ? Effect.void
                : session.notices.showNotice(Labels.messenger.longest(MessengerStateSyntax.maxInputLength)),
            ),
          );
        case 'OpenFile':
          return openAttachment(session, route, event);
        case 'Pressed':
        case 'OpenDocumentDialog':
          return Effect.void;
      }
    },
  ),
  header: () => <TitleNavBar title={Labels.taskKinds.messengerChat} />,
  noticeTop: 0,
};
