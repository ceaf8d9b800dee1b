import { Effect } from '../../effect';
import { CounterDrawerButton, MainScreenNavBar, NavBarTitle } from '../../ui/components/MainScreenNavBar';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import { inConversation } from './conversation';
import { MessengerChatScreen, messengerChatProps, onMessengerChatEvent } from './MessengerChatScreen';

export const messengerRows = {
  MessengerChat: {
    prepare: ({ taskId }, session) => Effect.asVoid(inConversation(session, taskId, () => Effect.void)),
    screen: screen(MessengerChatScreen, messengerChatProps, onMessengerChatEvent),
    header: () => (
      <MainScreenNavBar leading="back">
        <NavBarTitle>{Labels.taskKinds.messengerChat}</NavBarTitle>
        <CounterDrawerButton />
      </MainScreenNavBar>
    ),
  },
} satisfies ScreenRows;
