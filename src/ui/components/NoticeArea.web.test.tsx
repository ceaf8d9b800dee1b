import { Text, View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { makeNoticeService } from '../../services/NoticeService';
import { FormScroll } from '../native/FormScroll';
import { TabView } from '../native/TabView';
import { FormButtons } from './form/FormButtons';
import { NoticeArea } from './NoticeArea';

const notice = page.getByRole('button', { name: /^The task was not saved/ });
const makeNoticesWithOne = () => {
  const notices = makeNoticeService();
  Effect.runSync(notices.showNotice('The task was not saved.'));
  return notices;
};
const form = (
  <FormScroll footer={<FormButtons canSubmit submitLabel="Save" onSubmit={() => Effect.void} />}>
    <Text>Name</Text>
    <View style={{ height: 600 }} />
    <Text>Description</Text>
  </FormScroll>
);
const getBounds = (found: typeof notice) => found.element().getBoundingClientRect();

test.each([500, 200])(
  'does not cover the first field, the last field or the buttons of a form that is %i points high',
  async (height) => {
    mount(
      <View style={{ height, width: 320 }}>
        <NoticeArea notices={makeNoticesWithOne()} top={0}>
          {form}
        </NoticeArea>
      </View>,
    );
    await expect.element(notice).toBeVisible();
    await expect
      .poll(() => getBounds(notice).bottom)
      .toBeLessThan(getBounds(page.getByRole('button', { name: 'Save', exact: true })).top);
    expect(getBounds(notice).top).toBeGreaterThan(getBounds(page.getByText('Name')).bottom);
    const end = page.getByText('Description');
    end.element().scrollIntoView({ block: 'end' });
    expect(getBounds(end).bottom).toBeLessThanOrEqual(getBounds(notice).top);
  },
);

test('shows the notice at the top while the buttons are in a hidden tab', async () => {
  const show = (index: number) =>
    mount(
      <NoticeArea notices={makeNoticesWithOne()} top={0}>
        <TabView
          navigationState={{ index, routes: ['Form', 'Notes'] }}
          onIndexChange={() => Effect.void}
          renderScene={(tab) => (tab === 'Form' ? form : <Text>No notes</Text>)}
        >
          <Text>Tabs</Text>
        </TabView>
      </NoticeArea>,
    );
  show(0);
  await expect.poll(() => getBounds(notice).top).toBeGreaterThan(100);
  show(1);
  await expect.element(notice).toBeVisible();
  expect(getBounds(notice).top).toBeLessThan(100);
});

test('shows a persistent notice over the current screen, but makes room for it on the next screen', async () => {
  const notices = makeNoticeService();
  const show = (name: string) =>
    mount(
      <View style={{ flex: 1 }}>
        <NoticeArea notices={notices} top={0}>
          <Text>{name}</Text>
        </NoticeArea>
      </View>,
    );
  show('Chat');
  await expect.element(page.getByText('Chat')).toBeVisible();
  Effect.runSync(
    notices.showNotice('The task was not saved.', { open: Effect.void, targetScreen: { __tpe: 'Tasks' } }),
  );
  await expect.element(notice).toBeVisible();
  expect(getBounds(page.getByText('Chat')).top).toBe(0);
  show('Next');
  await expect.element(notice).toBeVisible();
  const { top } = getBounds(page.getByText('Next'));
  expect(top).toBeGreaterThanOrEqual(getBounds(notice).bottom);
  Effect.runSync(notices.showNotice('Saved.'));
  await page.getByRole('button', { name: 'Saved. Close' }).click();
  await notice.click(); // the notice stays, because `open` does nothing in this test
  await expect.element(notice).toBeVisible();
  expect(getBounds(page.getByText('Next')).top).toBe(top);
});

test('keeps the space for a persistent notice when a temporary one closes or a newer one replaces it', async () => {
  const notices = makeNoticeService();
  const stays = { open: Effect.void, targetScreen: { __tpe: 'Tasks' } } as const;
  Effect.runSync(notices.showNotice('The task was not saved.', stays));
  Effect.runSync(notices.showNotice('Saved.'));
  mount(
    <View style={{ flex: 1 }}>
      <NoticeArea notices={notices} top={0}>
        <Text>Name</Text>
      </NoticeArea>
    </View>,
  );
  const isCovered = () => getBounds(page.getByText('Name')).top < getBounds(notice).bottom;
  await page.getByRole('button', { name: 'Saved. Close' }).click();
  await expect.element(notice).toBeVisible();
  expect(isCovered()).toBe(false);
  Effect.runSync(notices.showNotice('The task was not saved. Try again.', stays));
  await expect.element(notice).toHaveTextContent('Try again');
  expect(isCovered()).toBe(false);
});

test('shows a persistent notice below the tabs without moving them, and shortens a long title', async () => {
  const notices = makeNoticeService();
  const title = 'Order cables '.repeat(99);
  Effect.runSync(
    notices.showNotice('The task was not saved.', { open: Effect.void, targetScreen: { __tpe: 'Tasks' }, title }),
  );
  mount(
    <View style={{ flex: 1 }}>
      <NoticeArea notices={notices} top={48}>
        <Text>Tabs</Text>
      </NoticeArea>
    </View>,
  );
  await expect.element(notice).toBeVisible();
  expect(getBounds(page.getByText('Tabs')).top).toBe(0);
  expect(getBounds(notice)).toMatchObject({ top: 49 });
  expect(getBounds(notice).height).toBeLessThan(100);
});
