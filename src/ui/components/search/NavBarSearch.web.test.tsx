import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import { NavBarSearch } from './NavBarSearch';
import { NavBarSearchV2 } from './NavBarSearchV2';

const events: unknown[] = [];
beforeEach(() => {
  events.length = 0;
});
const signal = (event: unknown) => Effect.sync(() => void events.push(event));
const field = page.getByRole('textbox', { name: 'Search' });

let show: (bar: Partial<NavBarSearch>) => void;
const Tasks = ({ first = {} }: { readonly first?: Partial<NavBarSearch> }) => {
  const [bar, setBar] = useState(first);
  show = setBar;
  return <NavBarSearch title="Tasks" searchShown={false} {...bar} signal={signal} />;
};

test('lets the parent open the search, and sends each change of the text', async () => {
  mount(<Tasks />);
  await page.getByRole('button', { name: 'Tasks' }).click();
  expect(events).toEqual([{ __tpe: 'NavBarShowSearch' }]);
  await expect.element(field).not.toBeInTheDocument();
  show({ searchShown: true });
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('a{Backspace}');
  await page.getByRole('button', { name: 'Close search' }).click();
  expect(events.slice(1)).toEqual([
    { __tpe: 'NavBarChanged', text: 'a' },
    { __tpe: 'NavBarChanged' },
    { __tpe: 'NavBarHideSearch' },
  ]);
});

test('with `submitOnly`, sends the text only on Enter, and keeps the typed text when the title changes', async () => {
  mount(<Tasks first={{ searchShown: true, submitOnly: true }} />);
  await field.fill('router');
  show({ searchShown: true, submitOnly: true, title: 'Tasks (1)' });
  await userEvent.keyboard('s{Enter}');
  expect(events).toEqual([{ __tpe: 'NavBarChanged', text: 'routers' }]);
  show({ searchShown: true, submitOnly: true, searchText: 'phone' });
  await expect.element(field).toHaveValue('phone');
});

test('NavBarSearchV2 opens when its title is pressed, and clears the text when it is closed', async () => {
  mount(<NavBarSearchV2 title="Address book" signal={signal} />);
  await page.getByRole('button', { name: 'Address book' }).click();
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('a{Enter}');
  await page.getByRole('button', { name: 'Close search' }).click();
  await expect.element(page.getByRole('button', { name: 'Address book' })).toHaveFocus();
  expect(events).toEqual([
    { __tpe: 'NavBarV2Changed', text: 'a' },
    { __tpe: 'NavBarV2Submit' },
    { __tpe: 'NavBarV2Changed' },
  ]);
  mount(<NavBarSearchV2 title="Address book" searchText="eva" signal={signal} />);
  await expect.element(field).toHaveValue('eva');
});
