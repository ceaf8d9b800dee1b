import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import { DateSelect } from './DateSelect';

vi.mock('../../../platform/Platform', () => ({ isAndroid: true, isBrowser: true }));

test('picks the time in a dialog, and accepts the last minute of the day', async () => {
  const picked: number[] = [];
  const endOfDay = new Date(2090, 2, 7, 23, 59, 59, 999).getTime();
  mount(<DateSelect date={endOfDay} valid signal={(date) => Effect.sync(() => void picked.push(date))} />);
  for (const answer of ['Cancel', 'Select']) {
    await page.getByRole('button', { name: 'Add time' }).click();
    await page.getByRole('button', { name: answer }).click();
  }
  await vi.waitFor(() => expect(picked).toEqual([new Date(2090, 2, 7, 23, 59).getTime()]));
});
