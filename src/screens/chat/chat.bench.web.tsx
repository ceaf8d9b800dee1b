import { page } from 'vitest/browser';
import { compareTimes } from '../../../test/bench';
import { mountInSession } from '../../../test/inSession';
import { mount } from '../../../test/mount';
import { PlainList } from '../../../test/PlainList';
import { makeScrollStep, measureStepWorkMs, waitForPaint } from '../../../test/pageWork';
import { completePages } from '../../core/Pages';
import { Effect } from '../../effect';
import type { ClientRoomMessage } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import type { UserId } from '../../messages/shared/Ids';
import type { ChatState } from '../../session/chat/ChatState';
import * as ChatStateSyntax from '../../session/chat/ChatStateSyntax';
import { initialMessagingState, type MessagingState } from '../../session/chat/MessagingState';
import * as MessagingStateSyntax from '../../session/chat/MessagingStateSyntax';
import { messagingTab } from './MessagingTab';

const [me, eva] = ['me', 'eva'] as [UserId, UserId];
const room: RoomId = { __tpe: 'UserPrivateRoom', from: me, to: eva };
const route = { __tpe: 'UserSingle', userId: eva } as const;
const { screen: Screen } = messagingTab;

/** Creates message number `i` of the chat. Its id contains a timestamp, one minute after that of message `i - 1`. */
const message = (i: number) => {
  const ticks = (0x1ef0000_00000000n + BigInt(i) * 600_000_000n).toString(16).padStart(15, '0');
  const id = `${ticks.slice(7)}-${ticks.slice(3, 7)}-1${ticks.slice(0, 3)}-8000-000000000000`;
  const content = { __tpe: 'ClientTextContent', content: `Message ${i}`, isPrivate: false };
  return { id, roomId: room, from: i % 3 ? eva : me, content } as ClientRoomMessage;
};

type Mounted = ReturnType<typeof mountInSession>;
const update = ({ state }: Mounted, by: (messaging: MessagingState) => MessagingState) =>
  state.part('messaging').update(by);

/** Returns a function that opens a chat with `count` loaded messages, and resolves when the newest one is visible. */
const makeChatOpener = (count: number) => {
  const messages = Array.from({ length: count }, (_, i) => message(i));
  const chat = { ...ChatStateSyntax.open(undefined, room), items: messages, pages: completePages };
  const messaging = { ...initialMessagingState, chats: new Map([[eva, chat]]) };
  return () =>
    new Promise<Mounted>((resolve) => {
      const chats = {
        markRead: () => Effect.sync(() => resolve(session)),
        reportTyping: () => Effect.void,
        change: (_: RoomId, by: (chat: ChatState) => ChatState) =>
          update(session, (all) => MessagingStateSyntax.changeChat(all, eva, by)),
      };
      const session = mountInSession(<Screen route={route} />, { state: { messaging }, session: { chats } });
    });
};
const [openLongChat, openShortChat] = [makeChatOpener(20_000), makeChatOpener(20)];

compareTimes('Opening a chat with 20,000 loaded messages, compared to one with 20', openLongChat, openShortChat, {
  rounds: 10,
});

const typeInto = (open: typeof openLongChat) => async () => {
  await open();
  const input = page.getByRole('textbox').element() as HTMLTextAreaElement;
  const start = performance.now();
  for (const letter of 'Good morning') {
    input.focus();
    document.execCommand('insertText', false, letter);
    await waitForPaint();
  }
  return performance.now() - start;
};
compareTimes(
  'Typing 12 characters in a chat with 20,000 loaded messages, compared to one with 20',
  typeInto(openLongChat),
  typeInto(openShortChat),
  { rounds: 10 },
);

const receiveIn = (open: typeof openLongChat, count: number) => async () => {
  const session = await open();
  const start = performance.now();
  for (let i = 0; i < 10; i++) {
    const published = { __tpe: 'MessagePublished', msg: message(count + i), clientId: message(count + i).id } as const;
    Effect.runSync(update(session, (all) => MessagingStateSyntax.addPublishedMessage(all, published, me)));
    await waitForPaint();
  }
  return performance.now() - start;
};
compareTimes(
  'Receiving 10 messages in a chat with 20,000 loaded messages, compared to one with 20',
  receiveIn(openLongChat, 20_000),
  receiveIn(openShortChat, 20),
  { rounds: 10 },
);

const plainRows = Array.from({ length: 20_000 }, (_, i) => i);
const showPlain = async () => {
  mount(
    <PlainList rows={plainRows} renderRow={(i) => <p key={i} style={{ height: 48, margin: 0 }}>{`Message ${i}`}</p>} />,
  );
  await waitForPaint();
};
const scrollIn = (open: () => Promise<unknown>) => async () => {
  await open();
  return measureStepWorkMs(makeScrollStep());
};
compareTimes(
  'Scrolling through a chat with 20,000 loaded messages, compared to a plain list',
  scrollIn(openLongChat),
  scrollIn(showPlain),
  { rounds: 5 },
);
