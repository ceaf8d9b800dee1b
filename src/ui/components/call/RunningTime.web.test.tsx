import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { RunningTime } from './RunningTime';

afterEach(() => void vi.useRealTimers());

test('updates every second, and shows the right time after timers were paused', async () => {
  vi.useFakeTimers({ now: 3_598_600, toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  mount(<RunningTime since={0} />);
  const time = page.getByRole('timer');
  await expect.element(time).toHaveTextContent('59:58');
  vi.advanceTimersByTime(400);
  await expect.element(time).toHaveTextContent('59:59');
  vi.setSystemTime(36_000_000);
  vi.advanceTimersByTime(1000);
  await expect.element(time).toHaveTextContent('10:00:01');
});
