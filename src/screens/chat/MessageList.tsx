import type { ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { ChatState } from '../../session/chat/ChatState';
import { getSpokenParts, Message, type MessageEvent } from '../../ui/components/message/Message';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { List } from '../../ui/native/list/List';
import { messageRows, type ShownChat } from './messageRows';

export interface MessageList extends ShownChat, Pick<ChatState, 'pages' | 'sendCount'> {}
export type MessageListEvent =
  | MessageEvent
  | { readonly __tpe: 'EndReached' }
  /** The newest message has become visible. */
  | { readonly __tpe: 'Seen'; readonly message: ClientRoomMessageId };

const keyOf = ({ id }: Message) => id;

export const MessageList = PropsAndSignal<MessageList, MessageListEvent>()({
  displayName: 'MessageList',
  render: ({ props: { pages, sendCount, ...conversation }, send }) => {
    const newest = conversation.items.at(-1);
    return (
      <List
        label={Labels.chat.messages}
        newestLast
        rows={messageRows(conversation)}
        keyOf={keyOf}
        renderRow={(message) => <Message {...message} signal={send} />}
        rowHeight={71}
        scrollResetKey={sendCount}
        pages={pages}
        empty={{ text: Labels.chat.noMessages }}
        onLoadMore={() => send({ __tpe: 'EndReached' })}
        prefetchDistance={20}
        getAnnouncement={getSpokenParts}
        newestKey={newest?.id}
        onNewestSeen={() => send({ __tpe: 'Seen', message: newest!.id })}
      />
    );
  },
});
