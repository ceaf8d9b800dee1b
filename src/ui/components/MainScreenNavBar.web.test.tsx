import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { CustomerConfigId } from '../../messages/shared/Ids';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { initialMainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { RuntimeContext } from '../framework/component';
import { CurrentSession } from '../framework/useSessionState';
import { CounterDrawerButton, MainScreenNavBar, NavBarTitle, OpenRightDrawer } from './MainScreenNavBar';

const done: string[] = [];
const note = (what: string) => Effect.sync(() => void done.push(what));
const runtime = { navigator: { popOrExit: note('back'), openDrawer: note('menu') } } as unknown as MobileRuntime;
const initial = initialMainScreenState('company' as CustomerConfigId, 0);
const show = (leading: 'back' | 'menu', unseenCount: number) => {
  const state = makeSourceRef({ ...initial, taskNotifications: { ...initial.taskNotifications, unseenCount } });
  mount(
    <RuntimeContext value={runtime}>
      <OpenRightDrawer value={note('notifications')}>
        <CurrentSession value={{ state } as unknown as Session}>
          <MainScreenNavBar leading={leading}>
            <NavBarTitle>Tasks</NavBarTitle>
            <CounterDrawerButton />
          </MainScreenNavBar>
        </CurrentSession>
      </OpenRightDrawer>
    </RuntimeContext>,
  );
};

test('the bar leads back, to the menu and to what is new', async () => {
  show('back', 123);
  await expect.element(page.getByRole('heading', { name: 'Tasks' })).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByText('123').click();
  show('menu', 0);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Notifications', exact: true }).click();
  expect(done).toEqual(['back', 'notifications', 'menu', 'notifications']);
  await expect.element(page.getByText('0')).not.toBeInTheDocument();
});
