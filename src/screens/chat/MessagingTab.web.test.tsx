import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { type Phone, runWithTestClock, startPhone, until } from '../../../test/phone';
import { silenceConsole } from '../../../test/silenceConsole';
import { change, changeField, withoutKey } from '../../core/change';
import type { Id } from '../../core/Id';
import { morePages } from '../../core/Pages';
import { Effect } from '../../effect';
import type { FileId } from '../../messages/shared/Ids';
import * as Files from '../../platform/Files';
import { getIdNow } from '../../platform/IdSource';
import { chatPath } from '../../services/api/MessagingRouting';
import type { Route } from '../../services/navigation/Route';
import { RuntimeContext } from '../../ui/framework/component';
import { CurrentSession } from '../../ui/framework/useSessionState';
import { messagingTab } from './MessagingTab';

silenceConsole();

const stateOf = ({ session }: Phone) => Effect.runSync(session.state.get);
const input = page.getByRole('textbox', { name: 'Send a reply' });
const send = async (text: string) => {
  await input.fill(text);
  await userEvent.keyboard('{Enter}');
};
const findScrollView = () => {
  let element = page
    .getByText(/\d\d:\d\d/)
    .first()
    .element();
  while (getComputedStyle(element).overflowY !== 'auto') element = element.parentElement!;
  return element;
};

const showChat = (phone: Phone, route: Route<'UserSingle' | 'GroupSingle'>) =>
  Effect.gen(function* () {
    const { prepare, screen: Screen } = messagingTab;
    yield* prepare!(route, phone.session);
    mount(
      <RuntimeContext value={phone}>
        <CurrentSession value={phone.session}>
          <Screen route={route} />
        </CurrentSession>
      </RuntimeContext>,
    );
  });

/** Shows Ann's chat with Petr, who is signed in on another phone. */
const openAnnsChat = Effect.gen(function* () {
  const ann = yield* startPhone('ann', { fresh: true });
  const petr = yield* startPhone('petr', { beside: ann.server });
  const route = { __tpe: 'UserSingle', userId: petr.session.userId } as const;
  const open = Effect.gen(function* () {
    yield* showChat(ann, route);
    yield* until(() => expect.element(page.getByText('Can you tell her?')).toBeInViewport());
  });
  yield* open;
  const room = { __tpe: 'UserPrivateRoom', from: petr.session.userId, to: ann.session.userId } as const;
  yield* petr.session.state.update((main) =>
    change(main, { navigationState: [{ __tpe: 'UserSingle', userId: room.to }] }),
  );
  yield* petr.session.chats.open(room);
  return {
    ...{ ann, petr, open, room },
    petrWrites: (content: string) =>
      petr.session.chats.sendContent(room, { __tpe: 'ClientTextContent', content, isPrivate: false }),
    /** The last message that Ann has read, according to Petr's phone. */
    annHasRead: () => {
      const { chats, privateReads } = stateOf(petr).messaging;
      const read = chats.get(room.to)?.items.find(({ id }) => id === privateReads.get(room.to));
      return read?.content.__tpe === 'ClientTextContent' ? read.content.content : undefined;
    },
  };
});
const untilVisible = (text: string | RegExp) => until(() => expect.element(page.getByText(text)).toBeInViewport());

test('marks a message as read once it is visible and the app is in the foreground', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, petrWrites, annHasRead } = yield* openAnnsChat;
      yield* petrWrites('One');
      yield* untilVisible('One');
      yield* until(() => expect(annHasRead()).toBe('One'));

      const visible = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
      const marks = ann.getRequests(/PUT .*read/);
      const before = yield* marks;
      for (const text of ['Meanwhile', 'Two']) {
        yield* petrWrites(text);
        yield* untilVisible(text);
      }
      expect(annHasRead()).toBe('One');
      visible.mockReturnValue('visible');
      document.dispatchEvent(new Event('visibilitychange'));
      yield* until(() => expect(annHasRead()).toBe('Two'));
      expect(yield* marks).toHaveLength(before.length + 1);

      for (const n of [1, 2, 3, 4, 5]) yield* petrWrites(`Line ${n}`);
      yield* until(() => expect(annHasRead()).toBe('Line 5'));
      findScrollView().scrollTop = 0;
      yield* until(() => expect.element(page.getByText('Line 5')).not.toBeInViewport());
      const height = findScrollView().scrollHeight;
      yield* petrWrites('Three');
      yield* until(() => expect(findScrollView().scrollHeight).toBeGreaterThan(height));
      expect(annHasRead()).toBe('Line 5');
      const newBelow = page.getByRole('button', { name: 'Jump to latest' });
      yield* Effect.promise(() => newBelow.click());
      yield* until(() => expect(annHasRead()).toBe('Three'));
      yield* until(() => expect.element(newBelow).not.toBeInTheDocument());
    }),
  ));

test('scrolls to a sent message, updates its status, and shows who is typing', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { petr, petrWrites, room } = yield* openAnnsChat;
      for (const n of [1, 2, 3, 4, 5]) yield* petrWrites(`Line ${n}`);
      yield* untilVisible('Line 5');
      findScrollView().scrollTop = 0;
      yield* until(() => expect.element(page.getByText('Line 5')).not.toBeInViewport());
      yield* Effect.promise(() => send(' Hello '));
      yield* untilVisible(/^Hello$/);
      yield* until(() => expect.element(page.getByLabelText('Sent', { exact: true })).toBeVisible());
      const last = () => stateOf(petr).messaging.chats.get(room.to)!.items.at(-1)!;
      yield* until(() => expect(last().content).toMatchObject({ content: 'Hello' }));
      yield* petr.session.chats.markRead(room, last().id);
      yield* until(() => expect.element(page.getByLabelText('Sent', { exact: true })).not.toBeInTheDocument());
      yield* petr.session.chats.reportTyping(room);
      yield* untilVisible('Petr Dvořák is typing...');
    }),
  ));

test('returns a rejected text to the input, and keeps the draft when the chat is opened again', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, open } = yield* openAnnsChat;
      yield* ann.simulateFault({ path: '/messaging/private/[^/]*/[^/]*-[^/]*$', fault: { status: 403 } });
      yield* Effect.promise(() => send('Rude'));
      yield* until(() => expect.element(input).toHaveValue('Rude'));
      yield* Effect.promise(() => input.fill('Kind'));
      yield* open;
      yield* until(() => expect.element(input).toHaveValue('Kind'));
    }),
  ));

test('marks newer messages as read despite a rejected picture, and lets the user remove the picture', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, room, petrWrites, annHasRead } = yield* openAnnsChat;
      yield* ann.simulateFault({ path: '/fileMessage/', fault: { status: 403 } });
      const picture = { fileName: 'cat.png', mimeType: 'image/png', size: 9, fileId: 'f' as FileId };
      yield* ann.session.chats.sendContent(
        { ...room, from: room.to, to: room.from },
        { __tpe: 'ClientFileContent', ...picture },
      );
      yield* untilVisible('Not sent');
      yield* petrWrites('One');
      yield* untilVisible('One');
      yield* until(() => expect(annHasRead()).toBe('One'));
      const press = (where: 'group' | 'dialog', name: string) =>
        Effect.promise(() => page.getByRole(where).getByRole('button', { name }).click());
      yield* press('group', 'Remove');
      yield* press('dialog', 'Keep it');
      yield* untilVisible('cat.png');
      yield* press('group', 'Remove');
      yield* press('dialog', 'Remove');
      yield* until(() => expect.element(page.getByText('cat.png')).not.toBeInTheDocument());
    }),
  ));

test('lets the user cancel the upload of a picture that keeps failing', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, room } = yield* openAnnsChat;
      yield* Files.writeText('/cache/cat.png', 'cat');
      yield* ann.simulateFault({ path: '/file$', fault: { status: 500 }, times: 9 });
      const picture = { fileName: 'cat.png', type: 'image/png', uri: '/cache/cat.png', fileSize: 3 };
      const toPetr = { ...room, from: room.to, to: room.from };
      const where = { path: `/${chatPath(toPetr)}/file`, room: toPetr, about: 'Petr' };
      yield* ann.outgoingFiles.send({ ...picture, ...where, id: (yield* getIdNow) as Id });
      yield* Effect.promise(() => page.getByRole('button', { name: 'Cancel upload: cat.png' }).click());
      yield* until(() => expect.element(page.getByText('cat.png')).not.toBeInTheDocument());
      expect(ann.outgoingFiles.now()).toEqual([]);
    }),
  ));

test('closes the input, but keeps the draft, when the colleague has left the company', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, room } = yield* openAnnsChat;
      yield* Effect.promise(() => input.fill('Half a thought'));
      yield* ann.session.state
        .part('userAuxTeam')
        .update((team) => changeField(team, 'users', (users) => withoutKey(users, room.from)));
      yield* untilVisible('This colleague no longer has an active account.');
      yield* untilVisible('Half a thought');
      expect(input.elements()).toEqual([]);
    }),
  ));

test('loads older messages long before the user has scrolled up to them', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann');
      const rooms = [...stateOf(ann).messaging.rooms.values()];
      const { room: roomId } = rooms.find(({ label }) => label === 'On the road')!;
      yield* showChat(ann, { __tpe: 'GroupSingle', roomId });
      yield* until(() => {
        findScrollView().scrollTop -= 20;
        expect(findScrollView().scrollTop).toBeGreaterThan(5 * findScrollView().clientHeight);
      });
      mount(<div />);
      yield* until(() => expect(stateOf(ann).messaging.chats.get(roomId)?.pages).toEqual(morePages));
    }),
  ));
