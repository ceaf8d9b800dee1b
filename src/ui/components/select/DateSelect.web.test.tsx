import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { endOfDay } from '../../../core/DateTimeUtil';
import { Effect } from '../../../effect';
import '../../native/accessibility/focus'; // moves the focus when the focused element is removed
import { TextInput } from '../../native/typing/TextInput';
import { DateSelect } from './DateSelect';

const at = (...time: readonly [number, number, number?, number?]) => new Date(2090, 2, 7).setHours(...time);
const picked: number[] = [];
const Form = ({ due }: { readonly due: number }) => {
  const [date, setDate] = useState(due);
  const take = (next: number) =>
    Effect.sync(() => {
      picked.push(next);
      setDate(next);
    });
  return <DateSelect date={date} valid={date > Date.now()} signal={take} />;
};
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
beforeEach(() => {
  picked.length = 0;
});

test('adds a time to a date, and resets the date to the end of the day when the time is removed', async () => {
  mount(<Form due={endOfDay(at(0, 0))} />);
  await button('Add time').click();
  await page.getByLabelText('Time', { exact: true }).fill('09:05');
  await button('Time: 9:05').click();
  await expect.element(page.getByLabelText('Time', { exact: true })).not.toBeInTheDocument();
  await button('Remove time').click();
  await expect.element(button('Add time')).toBeVisible();
  await userEvent.tab();
  await expect.element(button('Add time')).toHaveFocus();
  expect(picked).toEqual([at(9, 5, 59, 999), endOfDay(at(0, 0))]);
});

test('shows only one picker at a time, and keeps the time when the day changes', async () => {
  mount(<Form due={at(9, 5)} />);
  await button('Time: 9:05').click();
  await button('Date: 03/07/2090').click();
  await expect.element(page.getByLabelText('Time', { exact: true })).not.toBeInTheDocument();
  await page.getByLabelText('Date', { exact: true }).fill('2090-03-09');
  await expect.element(button('Date: 03/09/2090')).toBeVisible();
  expect(picked).toEqual([new Date(2090, 2, 9, 9, 5).getTime()]);
});

test('closes the on-screen keyboard, which would cover the picker', async () => {
  mount(
    <>
      <TextInput aria-label="Name" />
      <Form due={at(9, 5)} />
    </>,
  );
  const name = page.getByRole('textbox', { name: 'Name' });
  await name.click();
  (button('Date: 03/07/2090').element() as HTMLElement).click(); // as on a phone, where a press does not move the focus
  await expect.element(name).not.toHaveFocus();
});

test('shows a message if the time has already passed', async () => {
  mount(<Form due={0} />);
  await expect.element(page.getByText('This time has already passed')).toBeVisible();
});
