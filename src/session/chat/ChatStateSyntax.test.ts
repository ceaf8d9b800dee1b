import { expect, test } from 'vitest';
import { morePages } from '../../core/Pages';
import type { ClientRoomMessage, ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import type { UserId } from '../../messages/shared/Ids';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import * as Syntax from './ChatStateSyntax';

const room: RoomId = { __tpe: 'UserPrivateRoom', from: 'me' as UserId, to: 'eva' as UserId };
/** The higher `n`, the newer the id. Sorting these ids as strings would reverse their order. */
const id = (n: number) =>
  `${String(99 - n).padStart(8, '0')}-${String(n).padStart(4, '0')}-1000-8000-000000000000` as ClientRoomMessageId;
const message = (n: number): ClientRoomMessage => ({
  ...{ id: id(n), roomId: room, from: room.from },
  content: { __tpe: 'ClientTextContent', content: String(n), isPrivate: false },
});
const messages = Array.from({ length: 40 }, (_, n) => message(n));

test('moves a pending message to its place in the chat when the server pushes it', () => {
  const copies = [20, 21].map((n) => ({ id: id(n), content: message(n).content }));
  const written = UnsentMessagesSyntax.queueMessages(
    { ...Syntax.open(undefined, room), items: [message(12), message(14)] },
    ...copies,
  );
  const chat = Syntax.addPushedMessage(written, { __tpe: 'MessagePublished', msg: message(13), clientId: id(20) });
  expect([chat.items, chat.pending]).toEqual([[12, 13, 14].map(message), copies.slice(1)]);
});

test('reopens a chat with its newest page, the draft and the pending messages', () => {
  const read = { ...Syntax.open(undefined, room), items: messages, missed: { after: message(39) } };
  const before = UnsentMessagesSyntax.updateDraft(
    UnsentMessagesSyntax.queueMessages(read, { id: id(60), content: message(60).content }),
    'And',
  );
  const reopened = Syntax.open(before, room);
  expect(reopened).toMatchObject({ draft: 'And', pending: before.pending, pages: morePages });
  expect([reopened.items, reopened.missed]).toEqual([messages.slice(-20), { after: message(39) }]);
});
