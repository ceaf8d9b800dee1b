import { createRef, useState } from 'react';
import { Text, TextInput } from 'react-native';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { swipe } from '../../../../test/swipe';
import { Effect } from '../../../effect';
import { Button } from '../Button';
import { QvLoader } from '../QvLoader';
import { TouchableOpacity } from '../TouchableOpacity';
import { Drawer, type DrawerControls } from './Drawer';
import { PopupMenu } from './PopupMenu';

const reported: string[] = [];
const report = (what: string) => () => Effect.sync(() => void reported.push(what));
const drawer = (name: string, side: 'left' | 'right', type: 'displace' | 'overlay') => {
  const ref = createRef<DrawerControls>();
  const content = <TextInput aria-label={`Search ${name}`} />;
  const events = { onOpen: report(`${name} opened`), onClose: report(`${name} closed`) };
  return { ref, side, type, content, width: 350, 'aria-label': name, ...events };
};

const two = async (type: 'displace' | 'overlay') => {
  reported.length = 0;
  const [menu, news] = [drawer('Menu', 'left', type), drawer('News', 'right', type)];
  mount(
    <Drawer {...news}>
      <Drawer {...menu}>
        <TouchableOpacity onPress={() => menu.ref.current!.open}>
          <Text>Open menu</Text>
        </TouchableOpacity>
        <Text>Some long text to select with the mouse</Text>
      </Drawer>
    </Drawer>,
  );
  await expect.element(page.getByText('Open menu')).toBeVisible();
  return { menu, news };
};
const menu = page.getByRole('dialog', { name: 'Menu' });
const news = page.getByRole('dialog', { name: 'News' });

test.each(['displace', 'overlay'] as const)('"%s" drawers open by swipe, and close by swipe or tap', async (type) => {
  await two(type);
  await swipe(5, 250);
  await expect.element(menu).toBeInViewport();
  await swipe(300, 20); // with "displace", a swipe from here could also open the other drawer
  await expect.element(menu).not.toBeInTheDocument();
  await swipe(385, 100);
  await expect.element(news).toBeInViewport();
  await page.getByLabelText('Close').click({ position: { x: 10, y: 300 } });
  await expect.element(news).not.toBeInTheDocument();
  expect(reported).toEqual(['Menu opened', 'Menu closed', 'News opened', 'News closed']);
});

test('opens only for a swipe from the edge, regardless of earlier swipes', async () => {
  await two('overlay');
  for (const to of [330, 60, 330, 60]) await swipe(200, to);
  await swipe(5, 250);
  await expect.element(menu).toBeInViewport();
  expect(reported).toEqual(['Menu opened']);
});

test('lets the mouse select text near the edge', async () => {
  await two('displace');
  const text = page.getByText('Some long text');
  await userEvent.dragAndDrop(text, text, {
    sourcePosition: { x: 5, y: 9 },
    targetPosition: { x: 200, y: 9 },
    steps: 8,
  });
  expect(String(document.getSelection())).toContain('long text');
  expect(reported).toEqual([]);
});

test('moves the focus into the panel, and back when Escape closes it', async () => {
  await two('displace');
  const button = page.getByRole('button', { name: 'Open menu' });
  await button.click();
  await expect.element(menu).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByLabelText('Search Menu')).toHaveFocus();
  await expect.element(button).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(button).toHaveFocus();
  await expect.element(menu).not.toBeInTheDocument();
});

/** A button that is removed when it is pressed. */
const Invitation = () => {
  const [answered, setAnswered] = useState(false);
  const answer = Effect.sync(() => setAnswered(true));
  return answered ? <Text>Accepted</Text> : <Button title="Accept" onPress={() => answer} />;
};
test('keeps the focus in the panel when the focused button is removed, and still closes on Escape', async () => {
  const menu = drawer('Menu', 'left', 'overlay');
  mount(
    <Drawer {...menu} content={<Invitation />}>
      <Text>Page</Text>
    </Drawer>,
  );
  await expect.element(page.getByText('Page')).toBeVisible();
  Effect.runSync(menu.ref.current!.open);
  await page.getByRole('button', { name: 'Accept' }).click();
  await expect.element(page.getByRole('dialog', { name: 'Menu' })).toHaveFocus();
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test.each([
  ['Escape', () => userEvent.keyboard('{Escape}')],
  ['the back button', async () => history.back()],
])('%s closes only the topmost layer', async (_, close) => {
  const menu = drawer('Menu', 'left', 'overlay');
  const content = (
    <PopupMenu aria-label="More" options={['Call']} onSelect={() => Effect.void}>
      <Text>...</Text>
    </PopupMenu>
  );
  mount(
    <Drawer {...menu} content={content}>
      <Text>Page</Text>
    </Drawer>,
  );
  await expect.element(page.getByText('Page')).toBeVisible();
  Effect.runSync(menu.ref.current!.open);
  await page.getByRole('button', { name: 'More' }).click();
  await expect.element(page.getByRole('menuitem')).toHaveFocus();
  await close();
  await expect.element(page.getByRole('button', { name: 'More' })).toHaveFocus();
  await close();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('opens and closes through its ref, and reports each change only once', async () => {
  const { news } = await two('overlay');
  for (const action of ['open', 'open', 'close', 'close', 'open'] as const) Effect.runSync(news.ref.current![action]);
  expect(reported).toEqual(['News opened', 'News closed', 'News opened']);
});

test('does not animate a loader in a closed drawer', async () => {
  const { ref, ...menu } = drawer('Menu', 'left', 'displace');
  mount(
    <Drawer {...menu} ref={ref} content={<QvLoader {...QvLoader.blue} />}>
      <Text>Below</Text>
    </Drawer>,
  );
  const blinking = () => document.querySelector('[role=progressbar]')?.getAnimations({ subtree: true }).length;
  await expect.poll(blinking).toBe(0);
  await Effect.runPromise(ref.current!.open);
  await expect.poll(blinking).toBe(3);
});
