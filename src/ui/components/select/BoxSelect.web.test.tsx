import { useState } from 'react';
import { View } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import type { ContactId } from '../../../messages/shared/Ids';
import type { UserInfo } from '../../../messages/user/UserInfo';
import { setLocale } from '../../labels/Labels';
import '../../native/accessibility/focus'; // moves the focus when the focused element is removed
import { Container } from '../../style/Container';
import { type BoxSelectEvent, ContactEmailBoxSelect, UserBoxSelect } from './BoxSelect';

const users = ['Ann', 'Bob', 'Eva', 'Ivo', 'Jan', 'Petr'].map(
  (firstName) => ({ id: firstName, firstName, lastName: 'Malá' }) as unknown as UserInfo,
);
const events: unknown[] = [];
const recordEvent = (event: unknown) => Effect.sync(() => void events.push(event));
const show = (items: readonly UserInfo[], expanded: boolean) => {
  events.length = 0;
  mount(
    <View style={Container.fill}>
      <UserBoxSelect label="Assigned to" items={items} canAdd expanded={expanded} signal={recordEvent} />
    </View>,
  );
};
const button = (name: string) => page.getByRole('button', { name, exact: true });
afterEach(() => setLocale('en_US'));

test.each([
  ['en_US', 3, 'Assigned to: Ann Malá + 2 more'],
  ['cs_CZ', 5, 'Assigned to: Ann Malá + 4 další'],
  ['cs_CZ', 6, 'Assigned to: Ann Malá + 5 dalších'],
  ['en_US', 1, 'Assigned to: Ann Malá'],
])('in %s, a collapsed box of %i items reads "%s" and reports clicks', async (locale, count, text) => {
  setLocale(locale);
  show(users.slice(0, count), false);
  await button(text).click();
  expect(events).toEqual([{ __tpe: 'Focused' }]);
});

const Chosen = () => {
  const [items, setItems] = useState(users.slice(0, 3));
  const take = (event: BoxSelectEvent<UserInfo>) =>
    Effect.sync(() => event.__tpe === 'RemoveSelected' && setItems(items.filter((item) => item !== event.item)));
  return (
    <View>
      <button type="button">Before</button>
      <UserBoxSelect label="Assigned to" items={items} canAdd={false} expanded signal={take} />
    </View>
  );
};
test('keeps the keyboard focus in the box when a chip is removed', async () => {
  mount(<Chosen />);
  await expect.element(button('Before')).toBeVisible();
  await userEvent.tab();
  for (const name of ['Remove Ann Malá', 'Remove Bob Malá']) {
    await userEvent.tab();
    await expect.element(button(name)).toHaveFocus();
    await userEvent.keyboard('{Enter}');
    await expect.element(button(name)).not.toBeInTheDocument();
    expect(document.activeElement).not.toBe(document.body);
  }
  await expect.element(button('Remove Eva Malá')).toBeVisible();
});

test.each([
  ['an empty box', []],
  ['an expanded box', users],
])('%s has a button to add items', async (_, items) => {
  show(items, true);
  await button('Assigned to: Click to add').click();
  expect(events).toEqual([{ __tpe: 'OpenSearch' }]);
});

test('removes an address whose contact is unknown', async () => {
  const signal = vi.fn(recordEvent);
  const item = { contactId: 'ann' as ContactId, email: 'ann@example.com' };
  mount(<ContactEmailBoxSelect label="To" items={[item]} canAdd expanded signal={signal} />);
  await button('Remove ann@example.com').click();
  expect(signal.mock.lastCall).toEqual([{ __tpe: 'RemoveSelected', item }]);
});
