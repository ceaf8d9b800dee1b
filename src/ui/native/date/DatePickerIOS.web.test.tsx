import { useState } from 'react';
import { View } from 'react-native';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import { DatePickerIOS } from './DatePickerIOS';
import { pickDateTime } from './pickDateTime';

const start = new Date(2026, 2, 1, 9, 5, 7).getTime();
const date = page.getByLabelText('Date');
const time = page.getByLabelText('Time');

const picked: Date[] = [];
const Pickers = () => {
  const [at, setAt] = useState(start);
  const pick = (to: number) =>
    Effect.sync(() => {
      picked.push(new Date(to));
      setAt(to);
    });
  return (
    <View>
      <DatePickerIOS mode="date" date={at} minimumDate={start} onDateChange={pick} />
      <DatePickerIOS mode="time" date={at} onDateChange={pick} />
    </View>
  );
};

test('keeps the time when a date is picked, and the date when a time is picked', async () => {
  mount(<Pickers />);
  await expect.element(date).toHaveValue('2026-03-01');
  await expect.element(time).toHaveValue('09:05');
  for (const wrong of ['2026-02-28', '20261-03-31']) await date.fill(wrong);
  await date.fill('2026-03-31');
  await time.fill('14:30');
  expect(picked).toEqual([new Date(2026, 2, 31, 9, 5, 7), new Date(2026, 2, 31, 14, 30, 7)]);
});

test.each<[string, () => Promise<void>]>([
  ['Enter', () => userEvent.keyboard('{Enter}')],
  ['leaving the field', () => time.click()],
])('%s accepts a typed date before the minimum, and resets an incomplete date', async (_, finish) => {
  picked.length = 0;
  mount(<Pickers />);
  await date.fill('2026-02-28');
  expect(picked).toEqual([]);
  await finish();
  await expect.poll(() => picked).toEqual([new Date(2026, 1, 28, 9, 5, 7)]);
  await date.click({ position: { x: 12, y: 20 } });
  await userEvent.keyboard('{Delete}');
  await expect.element(date).toHaveValue('');
  await finish();
  await expect.element(date).toHaveValue('2026-02-28');
});

test('returns the picked time from the dialog, or undefined when it is dismissed', async () => {
  mount(<View />);
  const opened = Effect.runPromise(pickDateTime('time', start));
  await time.fill('16:45');
  await page.getByRole('button', { name: 'Select' }).click();
  expect(new Date((await opened)!)).toEqual(new Date(2026, 2, 1, 16, 45, 7));

  const dismissed = Effect.runPromise(pickDateTime('date', start, start));
  await expect.element(date).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(await dismissed).toBeUndefined();
  await expect.element(date).not.toBeInTheDocument();
});
