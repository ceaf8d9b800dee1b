import { expect, test } from 'vitest';
import { more } from '../../core/Pages';
import type { ClientRoomMessage, ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import type { UserId } from '../../messages/shared/Ids';
import * as WrittenSyntax from '../../services/outbox/WrittenSyntax';
import type { ChatState } from './ChatState';
import * as Syntax from './ChatStateSyntax';

const room: RoomId = { __tpe: 'UserPrivateRoom', from: 'me' as UserId, to: 'eva' as UserId };
/** Their texts sort the other way round. */
const id = (n: number) =>
  `${String(99 - n).padStart(8, '0')}-${String(n).padStart(4, '0')}-1000-8000-000000000000` as ClientRoomMessageId;
const message = (n: number): ClientRoomMessage => ({
  ...{ id: id(n), roomId: room, from: room.from },
  content: { __tpe: 'ClientTextContent', content: String(n), isPrivate: false },
});
/** As the service sends them. */
const page = (newest: number, count: number) => Array.from({ length: count }, (_, i) => message(newest - i));

type Step = (chat: ChatState) => ChatState;
const push =
  (n: number, clientId = id(n)): Step =>
  (chat) =>
    Syntax.published(chat, { __tpe: 'MessagePublished', msg: message(n), clientId });
/** An answer that meets the chat as it was when it was asked for. */
const newest =
  (...answer: Parameters<typeof page>): Step =>
  (chat) =>
    Syntax.newestPage(chat, chat, page(...answer), room.from);
const older =
  (...answer: Parameters<typeof page>): Step =>
  (chat) =>
    Syntax.olderPage(chat, chat, page(...answer));
const write =
  (n: number): Step =>
  (chat) =>
    WrittenSyntax.add(chat, { id: id(n), content: message(n).content });
const taken =
  (n: number): Step =>
  (chat) =>
    WrittenSyntax.taken(chat, id(n));

const after = (...steps: readonly Step[]) => steps.reduce((chat, step) => step(chat), Syntax.open(undefined, room));
const texts = (written: readonly Pick<ClientRoomMessage, 'content'>[]) =>
  written.map(({ content }) => content.__tpe === 'ClientTextContent' && content.content).join(' ');
/** "11 12 | 13": the messages, and the copies below them. */
const shown = ({ messages, pending }: ChatState) => `${texts(messages)} | ${texts(pending)}`;

test.each<[string, readonly Step[], string]>([
  ['pushed before the first page', [push(12), push(11), newest(12, 3)], '10 11 12 | '],
  ['pushed while the first page was on its way', [push(13), newest(12, 2)], '11 12 13 | '],
  ['pushed twice', [newest(12, 2), push(13), push(13)], '11 12 13 | '],
  [
    'read further back',
    [newest(40, 20), older(20, 2)],
    `19 20 ${page(40, 20)
      .map((_, i) => 21 + i)
      .join(' ')} | `,
  ],
  ['missed', [newest(12, 2), Syntax.miss, newest(14, 4)], '11 12 13 14 | '],
  ['missed, and more than a page of them', [newest(12, 2), Syntax.miss, push(51), newest(50, 3)], '48 49 50 51 | '],
  [
    'missed again before they were read',
    [newest(12, 2), Syntax.miss, push(30), Syntax.miss, newest(31, 3)],
    '29 30 31 | ',
  ],
  ['written and published', [newest(12, 1), write(20), write(21), push(13, id(20))], '12 13 | 21'],
  [
    'written, and read before it was published',
    [newest(12, 1), Syntax.miss, write(20), taken(20), write(21), newest(13, 2)],
    '12 13 | 21',
  ],
  [
    'written, and published when nobody listened and every answer was lost',
    [newest(12, 1), write(20), Syntax.miss, newest(13, 2), taken(20), Syntax.miss, newest(13, 2)],
    '12 13 | ',
  ],
])('messages stand in their order, each once: %s', (_, steps, expected) => {
  expect(shown(after(...steps))).toBe(expected);
});

test('an answer counts for the chat as it was asked for', () => {
  const asked = after(newest(40, 20), Syntax.miss, write(60));
  const reopened = after(newest(40, 20), older(20, 20), Syntax.miss);
  expect(Syntax.olderPage(Syntax.open(reopened, room), reopened, page(0, 1)).messages).toHaveLength(20);
  const since = taken(60)(Syntax.miss(asked));
  const answered = Syntax.newestPage(since, asked, page(40, 20), room.from);
  expect([answered.missed, answered.pending]).toEqual([{ after: id(40) }, since.pending]);
});

test('a chat opens again with its newest page alone, and with all that was written there', () => {
  const before = WrittenSyntax.type(after(newest(40, 20), older(20, 20), write(60)), 'And');
  const reopened = Syntax.open(before, room);
  expect(reopened).toMatchObject({ draft: 'And', pending: before.pending, pages: more, missed: { after: id(40) } });
  expect(reopened.messages).toEqual(before.messages.slice(-20));
});
