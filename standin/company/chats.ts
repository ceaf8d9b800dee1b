import type { ClientRoomMessageId } from '../../src/messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../src/messages/messaging/RoomId';
import type { ClientMessageContent } from '../../src/messages/shared/ClientMessageContent';
import type { RoomGroupId, UserId } from '../../src/messages/shared/Ids';
import { type Cast, isSampleFile } from './cast';
import { type Chance, makeChance } from './chance';
import { type Chat, type Company, chatKey } from './company';
import { founded } from './configuration';
import { ago, day, hour, minute } from './times';

/** A message: the author's first name, its age in minutes, and its text or the name of a sample file. */
type Line = readonly [by: string, minutes: number, text: string];

interface RoomText {
  /** First names, separated by spaces. The first member owns the room. */
  readonly members: string;
  /** First names of the users whom the owner has invited. */
  readonly invited?: string;
  readonly lines: readonly Line[];
}

/** Generates the longest chat of the company: almost three years of short messages between technicians. */
const generateLongChat = (by: readonly string[], texts: readonly string[], count = 20_000): readonly Line[] => {
  const chance = makeChance(7);
  return Array.from({ length: count }, (_, index) => [
    chance.pick(by),
    6 + 75 * (count - 1 - index),
    chance.pick(texts),
  ]);
};

const minutesPerDay = 24 * 60;
const roomTexts: Readonly<Record<string, RoomText>> = {
  'Customer care': {
    members: 'Ann Jana Lucie Oliver Tereza David Emily Veronika Adam Klára',
    lines: [
      ['Ann', 2 * minutesPerDay, 'Good morning! Today at three: cake in the kitchen. Emily has a birthday.'],
      ['Emily', 2 * minutesPerDay - 4, 'Oh no, who told you? 😄'],
      ['Tereza', 2 * minutesPerDay - 6, 'Všechno nejlepší, Emily!'],
      ['Lucie', minutesPerDay + 200, 'Víte někdo, kde je klíč od skladu?'],
      ['Adam', minutesPerDay + 190, 'U mě na stole.'],
      [
        'Ann',
        170,
        'The new price list is valid from Monday. Please read it before the meeting: https://www.example.com/prices',
      ],
      ['Oliver', 140, 'Is the old discount for schools still there?'],
      ['Ann', 138, 'It is, 10 %.'],
      ['Jana', 55, 'Order 4711: if anybody from Harbour & Finch calls, put them through to me.'],
      ['David', 31, 'Jdu na oběd, telefon má Klára.'],
      ['Veronika', 12, 'How do I put a call on hold without losing it? I have just hung up on somebody 😳'],
    ],
  },
  Outages: {
    members: 'Pavel Petr Zuzana James Ondřej Ann Tomáš Josef',
    lines: [
      ['Ondřej', 15 * 60, 'Výpadek Brno-střed, optika přerušená u bagru na Veveří.'],
      ['Pavel', 15 * 60 - 3, 'How many customers?'],
      ['Ondřej', 15 * 60 - 5, '42. Do hodiny máme náhradní trasu.'],
      ['Ondřej', 14 * 60, 'Jede to.'],
      ['Pavel', 13 * 60, 'Thanks! Ann, your people can ring them tomorrow.'],
      ['Petr', 12 * 60, 'photo.png'],
      ['Petr', 12 * 60 - 1, 'Tady to přetrhl.'],
      ['Zuzana', 24, 'Zdá se, že v Telči padá DHCP. Dívám se na to.'],
      ['James', 19, 'Two more calls from there just now.'],
    ],
  },
  'Oběd? 🍜': {
    members: 'Jana Petr Ann Lucie James Radek Simona',
    lines: [
      ['Petr', 3 * minutesPerDay, 'Dnes Stará Pošta, mají svíčkovou.'],
      ['Simona', 3 * minutesPerDay - 2, '+1'],
      ['Jana', 95, 'Who is going for noodles at noon?'],
      ['Petr', 93, 'Já!'],
      ['James', 90, 'Me too.'],
    ],
  },
  'Key customers': {
    members: 'Martin Ann Sophie Barbora Helena',
    lines: [
      ['Martin', 6 * minutesPerDay, 'Hotel Morava is opening a congress hall in autumn. Big one.'],
      ['Ann', 6 * minutesPerDay - 30, 'I know Mr Hrubý well, I can come along.'],
      ['Helena', 5 * minutesPerDay, 'Great, please keep me posted.'],
      ['Martin', 2 * minutesPerDay, 'floor-plan.png'],
      ['Martin', 2 * minutesPerDay - 2, 'offer.pdf'],
      [
        'Martin',
        2 * minutesPerDay - 3,
        'That is the hall, and our offer. In short:\n\n1. Wi-Fi for 180 people, twelve access points\n2. a line of its own, so that the reception does not suffer when somebody streams a whole congress\n3. installation in the last week of August, before the carpets come\n\nPlease tell me by Friday what is missing.',
      ],
    ],
  },
  'On the road': {
    members: 'Josef Marek Radek Lukáš Petr Ann',
    lines: generateLongChat(
      ['Marek', 'Radek', 'Lukáš'],
      [
        'Jedu na Lidickou.',
        'Hotovo, jedu dál.',
        'Nikdo neotvírá, čekám deset minut.',
        'Potřebuju dvacet metrů kabelu, má někdo?',
        'Já mám, jsem za rohem.',
        'Stojím na D1 🙄',
        'Zákazník spokojený 👍',
        'On my way to Cedar Lane.',
        'Done here.',
        'Who has the long ladder?',
        'In the car.',
        'Signal is fine now, 480 Mbit/s.',
      ],
    ),
  },
  'Christmas party': { members: 'Simona Ann Helena', lines: [] },
  'Football on Thursdays': {
    members: 'Lukáš Marek Petr Harry Jakub Tomáš',
    invited: 'Ann James',
    lines: [
      ['Lukáš', 9 * minutesPerDay, 'Thursday, six o’clock, the usual pitch.'],
      ['Harry', 9 * minutesPerDay - 50, 'We are one short.'],
    ],
  },
};

/** Private chats, keyed by the first names of both users. */
const privateTexts: Readonly<Record<string, readonly Line[]>> = {
  'Ann Petr': [
    ['Ann', 3 * minutesPerDay, 'Can you look at the connection of Blackwood Interiors? It drops every evening.'],
    ['Petr', 3 * minutesPerDay - 12, 'Sure. Their router restarts, I will update it tonight.'],
    ['Ann', 70, 'It happened again yesterday. She wants a new router before Thursday.'],
    ['Petr', 66, 'OK, there is one on my desk. Shall I send it today?'],
    ['Ann', 65, 'Yes please!'],
    ['Petr', 9, 'Sent. Should be there tomorrow before ten.'],
    ['Petr', 8, 'Can you tell her?'],
  ],
  'Ann Jana': [
    ['Jana', minutesPerDay, 'Můžu si vzít v červenci dva týdny volna?'],
    ['Ann', minutesPerDay - 20, 'Podívám se na to, snad ano 🙂'],
    ['Jana', 33, 'Ty dva telefony se našly! Byly v autě u Radka.'],
  ],
  'Ann Pavel': [
    ['Pavel', 4 * minutesPerDay, 'Do you have a minute after the meeting?'],
    ['Ann', 4 * minutesPerDay - 1, 'I do.'],
  ],
  'Ann Helena': [['Helena', 100, 'Please send me the numbers of last month when you have them. No hurry.']],
  'Petr Jana': [['Petr', 200, 'Máš ještě ten druhý headset?']],
};

/** Creates a chat. Users have read everything before their own last message, and everything older than three hours. */
const chatOf = (
  chance: Chance,
  cast: Cast,
  readers: Iterable<UserId>,
  lines: readonly Line[],
  roomOf: (from: UserId) => RoomId,
): Chat => {
  const messages = lines.map(([by, minutes, content]) => {
    const [time, from] = [ago(minutes * minute), cast.user(by)];
    const said: ClientMessageContent = isSampleFile(content)
      ? { __tpe: 'ClientFileContent', ...cast.storeSampleFile(content, 'Chat') }
      : { __tpe: 'ClientTextContent', content, isPrivate: false };
    const id: ClientRoomMessageId = chance.id(time);
    return { id, roomId: roomOf(from), from, content: said, clientId: id };
  });
  const reads = new Map<UserId, ClientRoomMessageId>();
  for (const reader of readers) {
    const read = messages.filter(({ from }, index) => from === reader || lines[index]![1] * minute > 3 * hour).at(-1);
    if (read) reads.set(reader, read.id);
  }
  return { messages, reads };
};

/** Returns a chat whose content is created lazily: the first access calls `make`. */
const makeLazyChat = (make: () => Chat): Chat => {
  let made: Chat | undefined;
  const get = () => (made ??= make());
  return {
    get messages() {
      return get().messages;
    },
    get reads() {
      return get().reads;
    },
  };
};

export const addChats = (company: Company, cast: Cast, chance: Chance) => {
  const users = (names: string) => names.split(' ').map(cast.user);

  for (const [label, { members, invited, lines }] of Object.entries(roomTexts)) {
    const room: RoomGroupId = chance.id(founded + chance.below(1000) * day);
    const [owner, ...others] = users(members) as [UserId, ...UserId[]];
    company.rooms.set(room, {
      id: room,
      label,
      owner,
      members: new Map([[owner, true], ...others.map((userId) => [userId, false] as const)]),
      invited: new Map(invited ? users(invited).map((userId) => [userId, owner]) : []),
    });
    const own = makeChance(chance.below(1e9));
    const make = () => chatOf(own, cast, [owner, ...others], lines, () => ({ __tpe: 'SubscribedRoom', room }));
    company.chats.set(room, makeLazyChat(make));
  }
  for (const [names, lines] of Object.entries(privateTexts)) {
    const [one, other] = users(names) as [UserId, UserId];
    const roomOf = (from: UserId) => ({ __tpe: 'UserPrivateRoom', from, to: from === one ? other : one }) as const;
    company.chats.set(chatKey(roomOf(one)), chatOf(chance, cast, [one, other], lines, roomOf));
  }
};
