import { View } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import type { Id } from '../../../core/Id';
import { Deferred, Effect } from '../../../effect';
import type { FileId } from '../../../messages/shared/Ids';
import type { Signal } from '../../framework/component';
import { Container } from '../../style/Container';
import { Message, type MessageEvent, type MessageStatus } from './Message';

const sent = vi.fn<Signal<MessageEvent>>();
beforeEach(() => void sent.mockReset().mockReturnValue(Effect.void));
const show = (props: Partial<Message>) =>
  mount(
    <View style={Container.fill}>
      <Message
        id={'m1' as Id}
        senderName="Eva Malá"
        mine={false}
        time="09:05"
        status={{ __tpe: 'ReceivedStatus' }}
        {...props}
        signal={sent}
      />
    </View>,
  );

/** Returns the page as screen readers read it: icons as their labels, without hidden elements. */
const spoken = () => {
  const read = (node: Node): string => {
    if (!(node instanceof HTMLElement)) return node.textContent ?? '';
    if (node.ariaHidden === 'true') return '';
    return node.ariaLabel ?? [...node.childNodes].map(read).join(' ');
  };
  return read(document.body).replace(/\s+/g, ' ').trim();
};

test.each<[MessageStatus, boolean, string]>([
  [{ __tpe: 'SendingStatus' }, true, 'Me Sending 09:05 Hello'],
  [{ __tpe: 'SentToServerStatus' }, true, 'Me Sent 09:05 Hello'],
  [{ __tpe: 'ReceivedStatus' }, false, 'Eva Malá 09:05 Hello'],
  [{ __tpe: 'Seen' }, true, 'Me Seen 09:05 Hello'],
  [{ __tpe: 'Seen' }, false, 'Eva Malá Seen 09:05 Hello'],
  [{ __tpe: 'SeenBy', names: [] }, true, 'Me Seen 09:05 Hello'],
  [{ __tpe: 'SeenBy', names: ['Ann'] }, true, 'Me Seen Ann 09:05 Hello'],
  [{ __tpe: 'SeenBy', names: ['Ann', 'Bob', 'Ivo'] }, true, 'Me Seen Ann (+2 other) 09:05 Hello'],
])('tells screen readers the status of a message: %j', async (status, mine, expected) => {
  show({ status, mine, text: 'Hello' });
  await vi.waitFor(() => expect(spoken()).toBe(expected));
});

test('ignores a second press on "Send again" while the first is being handled', async () => {
  const answer = Effect.runSync(Deferred.make<void>());
  sent.mockReturnValue(Deferred.await(answer));
  show({ status: { __tpe: 'FailedStatus', actions: ['SendAgain'] }, mine: true, text: 'Hello' });
  const sendAgain = page.getByRole('button', { name: 'Send again' });
  await sendAgain.click();
  await sendAgain.click();
  expect(sent.mock.calls).toEqual([[{ __tpe: 'SendAgain', message: 'm1' }]]);
  Effect.runSync(Deferred.succeed(answer, undefined));
});

test('opens a file when its name is pressed, and has no button for a file that has no name yet', async () => {
  sent.mockReturnValue(Effect.never);
  show({ files: [{ fileId: 'f1' as FileId, name: 'router.pdf' }, { fileId: 'f2' as FileId }] });
  const file = page.getByRole('button', { name: 'router.pdf' });
  await file.click();
  await expect.element(file.getByRole('progressbar')).toBeVisible();
  expect(sent).toHaveBeenCalledExactlyOnceWith({ __tpe: 'OpenFile', message: 'm1', fileId: 'f1' });
  expect(page.getByRole('button').elements()).toHaveLength(1);
});

test('can be pressed on the text and on a file if `touch` is All, and nowhere if `touch` is None', async () => {
  const files = [{ fileId: 'f1' as FileId, name: 'router.pdf' }];
  show({ touch: 'All', text: 'Hello', files });
  await page.getByText('Hello').click();
  await page.getByRole('button', { name: 'router.pdf' }).click();
  expect(sent.mock.calls.map(([{ __tpe }]) => __tpe)).toEqual(['Pressed', 'OpenFile']);
  show({ touch: 'None', text: 'See www.example.com', files });
  await expect.element(page.getByText(/^See/)).toBeVisible();
  expect([...document.querySelectorAll('[tabindex="0"]')]).toEqual([]);
});

test('breaks a long word so that it stays inside the bubble', async () => {
  show({ text: 'Donaudampfschiff'.repeat(20) });
  const text = page.getByText(/^Donau/);
  await expect.element(text).toBeVisible();
  expect(text.element().scrollWidth).toBeLessThan(innerWidth);
});
