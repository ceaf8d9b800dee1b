import { useState } from 'react';
import { Text, TextInput } from 'react-native';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { swipe } from '../../../test/swipe';
import { Effect } from '../../effect';
import { Drawer } from './overlay/Drawer';
import { SegmentedControls } from './SegmentedControls';
import { TabView } from './TabView';

const drawn = new Set<string>();
const Tabs = () => {
  const [index, setIndex] = useState(0);
  const choose = (to: number) => Effect.sync(() => setIndex(to));
  const renderScene = (route: string) => {
    drawn.add(route);
    return <TextInput aria-label={`Input of ${route}`} />;
  };
  return (
    <TabView
      lazy
      navigationState={{ index, routes: ['info', 'notes'] }}
      onIndexChange={choose}
      renderScene={renderScene}
    >
      <SegmentedControls aria-label="Tabs" options={['Info', 'Notes']} selectedIndex={index} onSelection={choose} />
      <Text>Above</Text>
    </TabView>
  );
};

test('renders a tab when it is first shown, and keeps its typed text', async () => {
  mount(<Tabs />);
  const [info, notes] = [page.getByLabelText('Input of info'), page.getByLabelText('Input of notes')];
  await info.fill('typed');
  expect([...drawn]).toEqual(['info']);
  await page.getByRole('radio', { name: 'Notes' }).click();
  await expect.element(notes).toBeInViewport();
  await expect.element(page.getByRole('radio', { name: 'Notes' })).toBeChecked();
  await userEvent.tab();
  await expect.element(notes).toHaveFocus();
  await page.getByRole('radio', { name: 'Info' }).click();
  await expect.element(info).toBeInViewport();
  await expect.element(info).toHaveValue('typed');
});

test('switches tabs by swipe, and lets a swipe beyond the last tab open the drawer', async () => {
  mount(
    <Drawer side="right" type="displace" width={350} aria-label="News" content={null}>
      <Tabs />
    </Drawer>,
  );
  const [info, notes] = [page.getByLabelText('Input of info'), page.getByLabelText('Input of notes')];
  const news = page.getByRole('dialog', { name: 'News' });
  await expect.element(info).toBeVisible();
  await swipe(380, 100);
  await expect.element(notes).toBeVisible();
  await swipe(100, 380);
  await expect.element(info).toBeVisible();
  await expect.element(news).not.toBeInTheDocument();
  await swipe(380, 100);
  await swipe(380, 100);
  await expect.element(news).toBeInViewport();
});
