import { Effect } from '../../effect';
import { TitleNavBar } from '../../ui/components/TitleNavBar';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import { inConversation } from './conversation';
import { MessengerChatScreen, messengerChatProps, onMessengerChatEvent } from './MessengerChatScreen';

export const messengerRows = {
  MessengerChat: {
    prepare: ({ taskId }, session) => Effect.asVoid(inConversation(session, taskId, () => Effect.void)),
    screen: screen(MessengerChatScreen, messengerChatProps, onMessengerChatEvent),
    header: () => <TitleNavBar title={Labels.taskKinds.messengerChat} />,
    noticeTop: 0,
  },
} satisfies ScreenRows;
